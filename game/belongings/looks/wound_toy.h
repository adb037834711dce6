#pragma once
#include "engine/scene/timer.h"
#include "game/belongings/looks/toy.h"

/// A toy that moves once after each wind_up() and then stands still, so that a waiting match costs nothing. While it
/// moves, a new picture is only drawn if it differs visibly.
class WoundToy : public Toy {
public:
    /// With `never_stops`, the toy moves again and again while it is visible, for previews.
    explicit WoundToy(const ToyPlan& plan, int seat = 0, bool never_stops = false);
    /// Does nothing while the toy is moving. If the player has reduced motion, shows the still pose instead.
    void wind_up();

private:
    void shown_change() override;
    void _move();

    const bool _never_stops;
    std::int64_t _began_at = 0; ///< by the clock, in microseconds
    Timer _next_picture;
};
