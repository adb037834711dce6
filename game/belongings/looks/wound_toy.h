#pragma once
#include "engine/scene/timer.h"
#include "game/belongings/looks/toy.h"

/// A toy that moves once when it is wound up, and rests again: a match that waits costs nothing. While it moves, no
/// more pictures are made than one can tell apart.
class WoundToy : public Toy {
public:
    /// `never_stops`: it winds itself up again and again while it is seen, for a preview.
    explicit WoundToy(const ToyPlan& plan, int seat = 0, bool never_stops = false);
    /// Nothing while it moves. Where nothing may, it stands as it is seen best.
    void wind_up();

private:
    void shown_change() override;
    void _move();

    const bool _never_stops;
    std::int64_t _began_at = 0; ///< by the clock, in microseconds
    Timer _next_picture;
};
