#pragma once
#include "engine/scene/input.h"

/// Recognizes clean taps: pressed and released at the same place, without a second finger.
class NetTapDetector {
public:
    /// How far a tap may stray, in interface units.
    static constexpr float MOVE_TOLERANCE_PX = 20;

    /// Returns true if `event` completes a tap. `may_start` is called when a tap begins, and returns false to ignore
    /// it.
    bool feed(const InputEvent& event, const std::function<bool()>& may_start);
    void cancel() { _press = {}; }

private:
    struct Press {
        int finger;
        Vec2 place;
    };
    std::optional<Press> _press;
};
