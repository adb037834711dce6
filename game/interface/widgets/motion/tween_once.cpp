/*
 * Starts the chosen effect on a widget and keeps its tween, so that `stop` can end it. Except for
 * SHAKE, `play` stops the former effect before it starts the next.
 */
#include "game/interface/widgets/motion/tween_once.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/interface/widgets/motion/motion_presets.h"

using Presets = MotionPresets;

void TweenOnce::play()
{
    Control* node = _target();
    if (!node)
        return;
    if (effect == SHAKE) {
        _playing = Motion::error_shake(*node, shake_sound);
        return;
    }
    stop();
    if (effect == PULSE) {
        _playing = Presets::pulse(*node, 0.03f * intensity);
        return;
    }
    PopSpec spec;
    spec.amount = (effect == POP ? 0.12f : 0.18f) * intensity;
    spec.rotation_deg = effect == POP ? 0 : 5 * intensity;
    _playing = Presets::pop(*node, spec);
    // A tween that doesn't run, as when animations are turned off, leads to no `finished`.
    if (_playing.is_running())
        _playing.finished().connect_once(this, [this] { finished.emit(); });
}

void TweenOnce::stop()
{
    // Asked before the tween is killed. The scale is reset only after a running pulse, so that one
    // set by something else survives.
    const bool was_playing = _playing.is_running();
    _playing.kill();
    Control* node = _target();
    if (!node)
        return;
    if (effect == SHAKE)
        Motion::cancel_shake(*node);
    else if (effect != PULSE)
        Presets::cancel_pop(*node);
    else if (was_playing)
        node->set_scale(1);
}
