#pragma once
#include "engine/scene/input.h"

/// Tells a clean tap from all else that a finger or the mouse does: down and up at one place, with no second finger.
class NetTapDetector {
public:
    /// How far a tap may stray, in interface units.
    static constexpr float MOVE_TOLERANCE_PX = 20;

    /// True when `event` completes a tap. `may_start` is asked when it begins.
    bool feed(const InputEvent& event, const std::function<bool()>& may_start);
    void cancel() { _press = {}; }

private:
    struct Press {
        int finger;
        Vec2 place;
    };
    std::optional<Press> _press;
};
