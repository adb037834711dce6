#pragma once
#include "engine/world/node3d.h"

/// A node that bobs, blinks or turns without end. After the last event, or input from the player, it goes on for a
/// while, then slows down and stops, so that a waiting match costs nothing.
class LivelyNode : public Node3D {
public:
    static constexpr double LIVELY_SECONDS = 8, SLOWING_SECONDS = 1.5;

    /// Call when something has happened.
    void wake();
    bool is_resting() const { return _seconds_left <= 0; }

protected:
    void attach() override;
    void process(double seconds) final;
    /// Updates the animation. `time` is the animation's clock in seconds: it slows down before the node rests, and
    /// stands still if the player wants no motion. `seconds` have passed since the last frame.
    virtual void move(double time, double seconds) = 0;

private:
    double _time = 0;
    double _seconds_left = 0; ///< until the node rests
};
