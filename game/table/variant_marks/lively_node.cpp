/*
 * Counts down from the last `wake()` and advances the animation clock, which slows near the end,
 * until frame processing is switched off.
 */
#include "game/table/variant_marks/lively_node.h"
#include "engine/scene/tree.h"
#include "game/interface/widgets/motion/motion.h"

void LivelyNode::attach()
{
    tree().input().listen(*this, Input::FIRST, [this](const InputEvent& event) {
        if (event.kind == InputEvent::Kind::PRESS || event.kind == InputEvent::Kind::KEY_DOWN)
            wake();
        // Only listens: the input still reaches everything else.
        return false;
    });
    wake();
}

void LivelyNode::wake()
{
    _seconds_left = LIVELY_SECONDS + SLOWING_SECONDS;
    set_process(true);
}

void LivelyNode::process(double seconds)
{
    _seconds_left -= seconds;
    // With 0.75 of the last 1.5 seconds left, the clock runs at half speed.
    if (Motion::loops())
        _time += seconds * std::clamp(_seconds_left / SLOWING_SECONDS, 0.0, 1.0);
    move(_time, seconds);
    if (_seconds_left <= 0)
        set_process(false);
}
