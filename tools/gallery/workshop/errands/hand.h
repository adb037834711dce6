#pragma once
#include "engine/scene/timer.h"
#include "engine/scene/tree.h"

/// A simulated mouse.
struct Hand {
    Tree& tree;

    void touch(InputEvent::Kind kind, Vec2 place) const
    {
        tree.input().push({.kind = kind,
            .position = place,
            .button = PointerButton::LEFT,
            .is_held = kind == InputEvent::Kind::MOVE});
    }
    void press(Vec2 place) const { touch(InputEvent::Kind::PRESS, place); }
    void move(Vec2 place) const { touch(InputEvent::Kind::MOVE, place); }
    void release(Vec2 place) const { touch(InputEvent::Kind::RELEASE, place); }
};

/// Presses at `from` and drags to `to` in that many steps, each of which takes `frames_each` frames. The button stays
/// pressed.
inline Task<> carry(Hand hand, Vec2 from, Vec2 to, int steps, int frames_each = 1)
{
    hand.press(from);
    co_await next_frame();
    for (int step = 1; step <= steps; step++) {
        hand.move(glm::mix(from, to, float(step) / float(steps)));
        co_await frames(frames_each);
    }
}
