#pragma once
#include "game/belongings/looks/wound_toy.h"
#include "game/table/board/intro/match_intro_director.h"

/// The surroundings of a yard. They move when the seat's turn begins and, if the record says so, in a match's intro.
class YardToy : public WoundToy, public CustomYardIntro {
public:
    YardToy(const ToyPlan& plan, int seat, bool has_intro)
        : WoundToy(plan, seat),
          _seat(seat),
          _has_intro(has_intro) { }
    double play_custom_intro() override;

private:
    void ready() override;

    const int _seat;
    const bool _has_intro;
};

/// Returns the surroundings for the yard of the seat, or null if there is no such look.
std::unique_ptr<Node3D> drawn_yard(std::string_view id, int seat);
