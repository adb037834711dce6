#pragma once
#include "game/looks/wound_toy.h"

/// What lies around a yard: moves when the turn of its seat begins.
class YardToy : public WoundToy {
public:
    YardToy(const ToyPlan& plan, int seat) : WoundToy(plan, seat), _seat(seat) { }

private:
    void ready() override;

    const int _seat;
};

/// For the yard of that seat; nothing when there is no such look.
std::unique_ptr<Node3D> drawn_yard(std::string_view id, int seat);
