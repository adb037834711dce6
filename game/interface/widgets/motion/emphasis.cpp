/*
 * Plays short effects that draw attention to a widget and then return it to its pose at rest. Pops
 * and the two shakes store that pose in a mark on the widget: `_interrupt` takes it over from a
 * running effect, and `_store` saves it with the new tween and clears it at the end. Repeated
 * effects thus don't drift. `pulse`, `breathe` and `count` use no mark, so their callers have to
 * stop them through the returned tween.
 */
#include "engine/base/random.h"
#include "game/interface/widgets/motion/button_feel.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/interface/widgets/motion/motion_presets.h"
#include "game/interface/widgets/motion/sounds.h"
#include <numbers>

namespace {

/// A running effect, and the pose to which the widget returns. The widget stores one for each family of effects.
struct Emphasis {
    Tween tween;
    Vec2 offset{0};
    Vec2 scale{1};
    float rotation = 0;
};

}

// Each family has its own mark, so a pop, which changes scale and rotation, can overlap with a
// shake, which changes the offset.
static constexpr std::string_view POP = "_mp_pop", IMPACT = "_mp_impact_shake", SHAKE = "_motion_shake";

/// Stops the running effect and returns the pose at rest.
static Emphasis _interrupt(Control& node, std::string_view family)
{
    const auto* running = node.mark<Emphasis>(family);
    if (!running)
        return {{}, node.visual_offset(), node.scale(), node.rotation()};
    // This has to be a copy, because clearing the mark discards the stored effect. The widget
    // itself isn't moved, so a new effect starts from where the old one stopped.
    Emphasis former = *running;
    former.tween.kill();
    node.clear_mark(family);
    return former;
}

static Tween _store(Control& node, std::string_view family, Emphasis effect, Tween tween)
{
    effect.tween = tween;
    node.set_mark(family, effect);
    tween.finished().connect(&node, [&node, family] { node.clear_mark(family); });
    return tween;
}

// ---------------------------------------------------------------------------------------------------------------------

Tween MotionPresets::pop(Control& node, const PopSpec& spec)
{
    if (!node.is_in_tree() || Motion::reduced())
        return {};
    // A button's own animation is brought to its end first, or the pop would take a half-way pose
    // for the pose at rest.
    if (const auto* feel = node.mark<std::shared_ptr<ButtonFeel>>(ButtonFeel::MARK))
        (*feel)->finish();
    // If a pop from scale 1 is interrupted at 1.1, `rest` still holds 1, so the new pop grows from
    // 1.1 and returns to 1.
    const Emphasis rest = _interrupt(node, POP);
    const float side = spec.random_sign && chance().below(2) ? -1 : 1;
    const float swing = punch(spec.rotation_deg) * float(std::numbers::pi / 180) * side;
    node.set_pivot(Vec2(0.5f));
    return _store(node, POP, rest,
        tween(node)
            .scale(rest.scale * (1 + punch(spec.amount)))
            .rotation(rest.rotation + swing)
            .over(quick(spec.up_seconds))
            .curve(spec.up)
            .then()
            .scale(rest.scale)
            .rotation(rest.rotation)
            .over(quick(spec.down_seconds))
            .curve(spec.down));
}

void MotionPresets::cancel_pop(Control& node)
{
    if (!node.has_mark(POP))
        return;
    const Emphasis rest = _interrupt(node, POP);
    node.set_scale(rest.scale);
    node.set_rotation(rest.rotation);
}

Tween MotionPresets::pulse(Control& node, float amount)
{
    if (!node.is_in_tree() || !Motion::loops())
        return {};
    const Vec2 rest = node.scale();
    const double half = seconds(WAIT_PULSE) / 2;
    node.set_pivot(Vec2(0.5f));
    return tween(node)
        .scale(rest * (1 + punch(amount)))
        .over(half)
        .curve(SINE_IN_OUT)
        .then()
        .scale(rest)
        .over(half)
        .curve(SINE_IN_OUT)
        .loops(0);
}

Tween MotionPresets::breathe(Control& node, float min_opacity)
{
    constexpr double HALF = 0.9;
    // The second half goes to full opacity, whatever the opacity was at the start.
    return tween(node)
        .opacity(min_opacity)
        .over(HALF)
        .curve(SINE_IN_OUT)
        .then()
        .opacity(1)
        .over(HALF)
        .curve(SINE_IN_OUT)
        .loops(0);
}

Tween MotionPresets::impact_shake(Control& node, float strength, double seconds, double frequency)
{
    if (!node.is_in_tree() || !Motion::shake_allowed() || strength <= 0 || seconds <= 0)
        return {};
    const Emphasis rest = _interrupt(node, IMPACT);
    const std::uint32_t seed = chance().next();
    return _store(node, IMPACT, rest,
        tween(node)
            .value(0, 1,
                [&node, rest, seed, seconds, frequency, most = punch(strength)](double k) {
                    // For 0.5 seconds at a frequency of 30, `t` runs from 0 to 15. The second
                    // coordinate, 0 or 100, gives each axis a different course through the noise.
                    // The squared fall-off leaves a quarter of the strength half-way and none at
                    // the end, so the widget stops exactly at its rest offset.
                    const double t = k * seconds * frequency;
                    const Vec2 direction(float(noise(t, 0, seed)), float(noise(t, 100, seed)));
                    node.set_visual_offset(rest.offset + direction * most * float((1 - k) * (1 - k)));
                })
            .over(seconds));
}

void MotionPresets::cancel_impact_shake(Control& node)
{
    if (node.has_mark(IMPACT))
        node.set_visual_offset(_interrupt(node, IMPACT).offset);
}

Tween MotionPresets::count(
    Node& owner, std::function<void(double)> setter, double from_value, double to_value, double seconds, Curve curve)
{
    return tween(&owner).value(from_value, to_value, std::move(setter)).over(Motion::dur(seconds)).curve(curve);
}

// ---------------------------------------------------------------------------------------------------------------------

Tween Motion::error_shake(Control& control, bool play_sfx)
{
    // The sound comes before the checks, so the error can be heard even when reduced motion
    // prevents the shake.
    if (play_sfx)
        Sounds::play("sfx_ui_error_pool");
    if (!control.is_in_tree() || reduced())
        return {};
    // The swings change sides and shrink: with an amplitude of 6 they are 6, -5.1, 4.2, -3, 1.8,
    // -0.9 and 0, if `punch` changes nothing. The last step has to be 0 to end at the rest offset.
    constexpr float STEPS[] = {1, -0.85f, 0.7f, -0.5f, 0.3f, -0.15f, 0};
    constexpr float AMPLITUDE = 6;
    const Emphasis rest = _interrupt(control, SHAKE);
    ControlTween shake = tween(control);
    for (float step : STEPS)
        shake.offset_x(rest.offset.x + step * MotionPresets::punch(AMPLITUDE))
            .over(MotionPresets::played_seconds(MotionPresets::ERROR_SHAKE) / std::size(STEPS))
            .curve(SINE_OUT)
            .then();
    return _store(control, SHAKE, rest, shake);
}

void Motion::cancel_shake(Control& control)
{
    // Only the horizontal offset is put back, since `error_shake` doesn't change the vertical one,
    // which another effect may be moving.
    if (control.has_mark(SHAKE))
        control.set_visual_offset({_interrupt(control, SHAKE).offset.x, control.visual_offset().y});
}
