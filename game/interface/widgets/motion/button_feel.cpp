/*
 * Turns a button's signals into one animation at a time. The handlers keep the hovered and pressed
 * state and choose a pose relative to `_at_rest`; `_move_to` tweens towards it, while
 * `_play_release` samples a curve of its own. `_at_rest` has to be recorded before the first
 * movement, or a deformed pose would become the one to return to. A release during the press
 * animation is queued until that ends.
 */
#include "game/interface/widgets/motion/button_feel.h"
#include "engine/ui/widgets/button.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/interface/widgets/motion/motion_presets.h"
#include "game/interface/widgets/motion/sounds.h"

/// The delay in seconds between width and height, so that they don't move exactly together.
static constexpr double STRETCH_LAG = 0.02;

ButtonFeel::ButtonFeel(ButtonJuice& juice, Button& button) : _juice(juice), _button(button)
{
    button.hover_changed.connect(this, &ButtonFeel::_hover);
    button.held.connect(this, &ButtonFeel::_press);
    button.released.connect(this, &ButtonFeel::_released);
    button.disabled_changed.connect(this, [this](bool is_disabled) {
        if (is_disabled && _is_hovered)
            _hover(false);
    });
    button.leaving.connect(this, &ButtonFeel::_end);
}

void ButtonFeel::_end()
{
    // This must be read before `kill` stops the animation. A button that was never hovered or
    // pressed still has the default `_at_rest`, which would overwrite its real pose.
    const bool is_at_rest = !_animation.is_running() && !_is_hovered && !_is_pressed;
    _animation.kill();
    if (!is_at_rest) {
        _visual().set_scale(_at_rest.scale);
        _visual().set_rotation(_at_rest.rotation);
    }
    _button.clear_mark(MARK); // has to come last, since it destroys this object
}

void ButtonFeel::finish()
{
    while (_animation.is_running())
        _animation.finish_now(); // a quick tap continues with the release
}

std::optional<ButtonJuice::Profile> ButtonFeel::_profile() const
{
    const std::string name = _juice ? ButtonJuice::profile_name_for(_button) : "";
    return name.empty() ? std::nullopt : std::optional(ButtonJuice::profile(name));
}

Control& ButtonFeel::_visual() const
{
    const auto* path = _button.mark<std::string>("juice_visual");
    auto* part = path ? _button.at<Control>(*path) : nullptr;
    return part ? *part : _button;
}

void ButtonFeel::_note_rest()
{
    // A pop is undone first, so that its half-way scale isn't recorded. While the animation runs,
    // the older pose stays valid, as the present one is only a stage between two poses.
    MotionPresets::cancel_pop(_visual());
    if (!_animation.is_running())
        _at_rest = {_visual().scale(), _visual().rotation()};
}

// ---------------------------------------------------------------------------------------------------------------------

static Vec2 _scaled(Vec2 factor, Vec2 power)
{
    // The power scales the distance from 1, not the factor itself: if `punch` returned its
    // argument, 1.06 at power 0.5 would give 1.03. The lower limit keeps the scale positive.
    return glm::max(1.f + (factor - 1.f) * Vec2(MotionPresets::punch(power.x), MotionPresets::punch(power.y)), 0.05f);
}

/// The strength of the effect on each axis. Long sides are deformed less.
static Vec2 _powers(const Button& button, float reference)
{
    const Vec2 size = button.size().x > 0 || button.size().y > 0 ? button.size() : button.minimum_size();
    return {ButtonJuice::power_for(size.x, reference), ButtonJuice::power_for(size.y, reference)};
}

ButtonFeel::Pose ButtonFeel::_hover_pose(const ButtonJuice::Profile& profile) const
{
    const Vec2 powers = _powers(_button, profile.reference);
    const Vec2 scale = _scaled(profile.hover, Vec2(std::min(powers.x, powers.y)));
    return {_at_rest.scale * scale, _at_rest.rotation + _tilt};
}

void ButtonFeel::_move_to(const Pose& pose, double seconds, Curve curve, Vec2 lag)
{
    Control& visual = _visual();
    MotionPresets::cancel_pop(visual);
    _animation.kill();
    // These flags describe the animation that was just killed. A caller that needs one sets it
    // after this call, as `_press` does.
    _is_pressing = _is_release_queued = _is_releasing = false;
    visual.set_pivot(Vec2(0.5f));
    if (Motion::reduced()) {
        visual.set_scale(pose.scale);
        visual.set_rotation(pose.rotation);
        return;
    }
    const double length = MotionPresets::quick(seconds);
    // Starting at the present scale lets a movement take over from an interrupted one without a
    // jump. The axes may end at different times, so each setter keeps the other axis as it is.
    const Vec2 from = visual.scale();
    _animation =
        tween(visual)
            .value(from.x, pose.scale.x, [&visual](double x) { visual.set_scale({float(x), visual.scale().y}); })
            .over(length + lag.x)
            .curve(curve)
            .value(from.y, pose.scale.y, [&visual](double y) { visual.set_scale({visual.scale().x, float(y)}); })
            .over(length + lag.y)
            .curve(curve)
            .rotation(pose.rotation)
            .over(length)
            .curve(curve);
}

void ButtonFeel::_rest()
{
    _tilt = 0;
    if (_animation.is_running() || _visual().scale() != _at_rest.scale || _visual().rotation() != _at_rest.rotation)
        _move_to(_at_rest, MotionPresets::seconds(MotionPresets::RELEASE), BACK_OUT, {0, STRETCH_LAG});
}

// ---------------------------------------------------------------------------------------------------------------------

void ButtonFeel::_hover(bool is_hovered)
{
    if (is_hovered && _button.is_disabled())
        return;
    _is_hovered = is_hovered;
    if (!is_hovered) {
        // While the button is held, or its release is queued or running, the release decides where
        // it ends up, using the `_is_hovered` that was updated above.
        if (!_is_pressed && !_is_releasing && !_is_release_queued)
            _rest();
        return;
    }
    // During a press the visual may stand still in its squashed pose, which must not be taken for
    // the pose at rest.
    if (!_is_pressed)
        _note_rest();
    if (_juice)
        Sounds::play(_juice->hover_sfx);
    const auto profile = _profile();
    if (!profile || !_juice->hover_enabled || Motion::reduced() || _is_pressed)
        return;
    const Vec2 powers = _powers(_button, profile->reference);
    _tilt = ButtonJuice::pick_tilt(*profile, std::min(powers.x, powers.y));
    _move_to(_hover_pose(*profile), MotionPresets::seconds(MotionPresets::RELEASE), BACK_OUT, {0, STRETCH_LAG});
}

void ButtonFeel::_press()
{
    // Without a hover before it, the press is the first movement and has to record the pose. When
    // hovered, the visual may already be enlarged.
    if (!_is_hovered)
        _note_rest();
    _is_pressed = true;
    const auto profile = _profile();
    if (!profile)
        return;
    Vec2 scale = _scaled(profile->press, _powers(_button, profile->reference));
    if (Motion::reduced())
        scale = Vec2(std::min(scale.x, scale.y));
    const float tilt = Motion::reduced() ? 0 : _tilt / 2;
    _move_to({_at_rest.scale * scale, _at_rest.rotation + tilt}, MotionPresets::seconds(MotionPresets::PRESS), SINE_OUT,
        {STRETCH_LAG, 0});
    // With reduced motion `_move_to` sets the pose directly, so there is no press animation for a
    // release to wait for.
    if (!_animation.is_running())
        return;
    _is_pressing = true;
    _animation.finished().connect_once(this, [this] {
        _is_pressing = false;
        if (std::exchange(_is_release_queued, false))
            _play_release();
    });
}

// Even a quick tap shows the whole press animation.
void ButtonFeel::_released()
{
    _is_pressed = false;
    if (_is_pressing)
        _is_release_queued = true;
    else
        _play_release();
}

void ButtonFeel::_play_release()
{
    const auto profile = _profile();
    if (!profile || Motion::reduced())
        return _rest();
    const bool release_to_hover = _is_hovered && _juice->hover_enabled;
    if (!release_to_hover)
        _tilt = 0;
    Control& visual = _visual();
    MotionPresets::cancel_pop(visual);
    const Pose target = release_to_hover ? _hover_pose(*profile) : _at_rest;
    const Pose from{visual.scale(), visual.rotation()};
    const Pose apex{target.scale * _scaled(profile->stretch, _powers(_button, profile->reference)), target.rotation};
    const double length = MotionPresets::quick(ButtonJuice::RELEASE_CYCLE_SECONDS);
    _animation.kill();
    _is_releasing = true;
    _animation = tween(visual)
                     .value(0, length + STRETCH_LAG,
                         [=, &visual](double t) {
                             const Pose now = ButtonJuice::sample_release(t / length, from, apex, target);
                             // The width follows the same curve 0.02 seconds behind the height.
                             // The tween is longer by that lag so that the width arrives too;
                             // `sample_release` holds the first pose below 0 and the target from 1
                             // on.
                             const Pose late =
                                 ButtonJuice::sample_release((t - STRETCH_LAG) / length, from, apex, target);
                             visual.set_scale({late.scale.x, now.scale.y});
                             visual.set_rotation(now.rotation);
                         })
                     .over(length + STRETCH_LAG);
    _animation.finished().connect_once(this, [this, release_to_hover] {
        _is_releasing = false;
        // If the pointer left during the release, `_hover` started no return to rest, so it is
        // made up for here.
        if (release_to_hover && !_is_hovered && !_is_pressed)
            _rest();
    });
}
