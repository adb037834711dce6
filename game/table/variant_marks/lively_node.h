#pragma once
#include "engine/world/node3d.h"

/// Things that bob, blink and turn without end. They go on for a while after something has happened or the player has
/// touched the game, then slow down and stand, so that a match that waits costs nothing.
class LivelyNode : public Node3D {
public:
    static constexpr double LIVELY_SECONDS = 8, SLOWING_SECONDS = 1.5;

    /// Something has happened.
    void wake();
    bool is_resting() const { return _left <= 0; }

protected:
    void attach() override;
    void process(double seconds) final;
    /// Moves all; `time` stands still where the player wants no motion.
    virtual void move(double time, double seconds) = 0;

private:
    double _time = 0;
    double _left = 0;
};
