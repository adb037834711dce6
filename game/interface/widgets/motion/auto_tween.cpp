/*
 * Plays an entrance when the target is shown, and an exit before it is hidden. `_is_hiding` marks
 * a running exit, and showing or stopping clears it, which cancels the hiding that was due at the
 * end.
 */
#include "game/interface/widgets/motion/auto_tween.h"
#include "engine/base/log.h"
#include "engine/scene/tree.h"

using Presets = MotionPresets;

void AutoTween::ready()
{
    if (!target)
        target = dynamic_cast<Control*>(parent());
    if (!target)
        return log_warning("AutoTween {} : la cible n'est pas un Control, il ne fera rien.", name());
    if (trigger == MANUAL)
        return;
    target->shown_changed.connect(this, &AutoTween::_shown_changed);
    if (play_on_ready && target->is_shown())
        play_show();
}

MotionPlay AutoTween::_play(double seconds, float tilt) const
{
    MotionPlay play{.distance = distance, .tilt_deg = tilt, .scale_node = scale_target.get()};
    // With 0, the default duration of `MotionPlay` stays in force.
    if (seconds > 0)
        play.seconds = seconds;
    return play;
}

void AutoTween::play_show()
{
    if (!target || !target->is_in_tree())
        return;
    _is_hiding = false;
    Tween playing = Presets::play_enter(*target, show_effect, _play(show_seconds, show_tilt_deg));
    // Without a running animation the signal is deferred, so it doesn't arrive inside the call and
    // the caller can still connect to it.
    if (playing.is_running())
        playing.finished().connect_once(this, [this] { show_finished.emit(); });
    else
        tree().defer(*this, [this] { show_finished.emit(); });
}

void AutoTween::hide_animated()
{
    if (!target || _is_hiding)
        return;
    if (!target->is_shown())
        return hide_finished.emit();
    _is_hiding = true;
    Tween playing = Presets::play_exit(*target, hide_effect, _play(hide_seconds, 0));
    if (playing.is_running())
        playing.finished().connect_once(this, [this] { _finish_hiding(); });
    else
        _finish_hiding();
}

void AutoTween::_finish_hiding()
{
    // `play_show` or `stop` may have cleared the flag during the exit, and then the target has to
    // stay visible.
    if (!_is_hiding || !target)
        return;
    // The flag is still set here, so `_shown_changed` ignores this change. The pose is restored
    // only after hiding, or the widget would flash up in its usual place.
    target->hide();
    _is_hiding = false;
    Presets::restore(*target);
    hide_finished.emit();
}

void AutoTween::stop()
{
    _is_hiding = false;
    if (target)
        Presets::restore(*target);
}

void AutoTween::_shown_changed()
{
    if (_is_hiding || !target)
        return;
    if (target->is_shown())
        play_show();
    else
        Presets::restore(*target);
}
