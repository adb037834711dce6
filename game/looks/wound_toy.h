#pragma once
#include "engine/scene/timer.h"
#include "game/looks/toy.h"

/// A toy that moves once when it is wound up, and rests again: a match that waits costs nothing. While it moves, no
/// more pictures are made than one can tell apart.
class WoundToy : public Toy {
public:
    explicit WoundToy(const ToyPlan& plan, int seat = 0);
    /// Nothing while it moves. Where nothing may, it stands as it is seen best.
    void wind_up();
    /// Winds itself up again and again, for a preview.
    void never_stop() { _never_stops = true; }

private:
    void _move();

    bool _never_stops = false;
    std::int64_t _began_at = 0; ///< by the clock, in microseconds
    Timer _next_picture;
};
