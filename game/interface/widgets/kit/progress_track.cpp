/*
 * Moves a progress bar to a new ratio, at once or gradually, and lets it pulse while its state is
 * CLAIMABLE. Filling and pulsing are separate tweens, so that either can be restarted without
 * disturbing the other.
 */
#include "game/interface/widgets/kit/progress_track.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/interface/widgets/motion/motion_presets.h"

static constexpr float PULSE_MIN_ALPHA = 0.55f;

ProgressTrack::ProgressTrack()
{
    set_variation("ProgressTrack");
    set_state(RUNNING);
    shown_changed.connect(this, &ProgressTrack::_pulse_while_claimable);
}

void ProgressTrack::set_ratio(double ratio, bool animate)
{
    ratio = std::clamp(ratio, 0.0, 1.0);
    // Otherwise an earlier filling would go on and overwrite the new value.
    _filling.kill();
    const double length = animate && is_in_tree() ? MotionPresets::time(MotionPresets::PROGRESS) : 0;
    // Starts from the value now shown, so an interrupted filling continues without a jump.
    if (length > 0)
        _filling =
            tween(this).value(value(), ratio, [this](double now) { set_value(now); }).over(length).curve(CUBIC_OUT);
    else
        set_value(ratio);
}

void ProgressTrack::set_state(State state)
{
    _state = state;
    override_theme("fill", StyleBox::flat(Tokens::color(state == COMPLETE ? "accent_success" : "accent_primary")));
    _pulse_while_claimable();
}

void ProgressTrack::set_thick(bool thick)
{
    override_theme("height", thick ? HEIGHT_THICK : HEIGHT_THIN);
}

void ProgressTrack::_pulse_while_claimable()
{
    _pulse.kill();
    // A pulse may have been stopped halfway, which would leave the bar pale.
    set_opacity(1);
    if (_state != CLAIMABLE || !is_shown() || !Motion::loops())
        return;
    _pulse = MotionPresets::breathe(*this, PULSE_MIN_ALPHA);
}
