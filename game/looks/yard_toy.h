#pragma once
#include "engine/scene/timer.h"
#include "game/looks/toy.h"

/// What lies around a yard. It is wound up when its seat's turn begins, moves once and rests again: a match that waits
/// costs nothing.
class YardToy : public Toy {
public:
    enum Drive {
        BY_TURNS,
        ENDLESS, ///< for a preview
    };
    YardToy(const ToyPlan& plan, int seat, Drive drive = BY_TURNS);

private:
    void ready() override;
    void _wind_up();
    void _move();

    const int _seat;
    const Drive _drive;
    std::int64_t _began_at = 0; ///< by the clock, in microseconds
    Timer _next_picture;
};

/// For the yard of that seat; nothing when there is no such look.
std::unique_ptr<Node3D> drawn_yard(std::string_view id, int seat);
