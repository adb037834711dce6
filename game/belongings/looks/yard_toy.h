#pragma once
#include "game/belongings/looks/wound_toy.h"
#include "game/table/board/intro/match_intro_director.h"

/// What lies around a yard: moves when the turn of its seat begins, and if its record says so, when it is introduced.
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

/// For the yard of that seat; nothing when there is no such look.
std::unique_ptr<Node3D> drawn_yard(std::string_view id, int seat);
