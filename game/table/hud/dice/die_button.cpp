#include "game/table/hud/dice/die_button.h"
#include "engine/ui/control_tween.h"
#include "engine/ui/draw/canvas.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/motion/button_juice.h"
#include "game/interface/widgets/motion/motion.h"
#include <glm/gtc/constants.hpp>

DieButton::DieButton(int pool_id, int value)
    : Button(),
      _pool_id(pool_id),
      _face(add_part<DieFace>(*this, "DieFace", value, SIZE))
{
    for (const char* state : {"normal", "hover", "pressed", "disabled"})
        override_theme(state, StyleBox());
    set_mark("juice_visual", std::string("DieFace"));
    set_mark("juice_profile", std::string("die"));
    pressed.connect(this, [this] { die_pressed.emit(_pool_id); });
}

void DieButton::set_base_scale(float scale)
{
    _base_scale = scale;
    _face.set_minimum_size(Vec2(SIZE * scale));
}

void DieButton::apply_state(bool interactive, bool dead, bool used, int queue_index)
{
    set_disabled(used || dead || !interactive);
    // If there is nothing to choose, a tap on the dice does the same as one beside them.
    set_pointer_mode(interactive ? PointerMode::STOP : PointerMode::IGNORE);
    set_opacity(used ? 0.45f : 1);
    // A die is out of reach in two ways: already played, or not playable by the selected pawn.
    _face.set_tint(dead && !used ? Color{0.62f, 0.64f, 0.72f} : Color());
    const bool waits = queue_index >= 0;
    if (waits == _pulsing.is_running() && _queue_index == queue_index)
        return;
    _queue_index = queue_index;
    set_draw_order(waits ? 5 : 0);
    _pulse(waits);
    queue_redraw();
}

/// Only the face grows, so that the area that can be pressed stays the same.
void DieButton::_pulse(bool pulses)
{
    if (pulses == has_mark(ButtonJuice::META_NO_JUICE))
        return;
    if (!pulses) {
        clear_mark(ButtonJuice::META_NO_JUICE);
        _pulsing.kill();
        return _face.set_scale(1);
    }
    set_mark(ButtonJuice::META_NO_JUICE);
    _popping.kill();
    set_scale(1);
    const auto breathe = [this](double turn) {
        const float share = float(std::sin(turn * glm::two_pi<double>()) + 1) / 2;
        _face.set_scale(std::lerp(PULSE_MIN_SCALE, PULSE_MAX_SCALE, share));
    };
    breathe(0);
    if (Motion::loops())
        _pulsing = tween(static_cast<Node*>(this)).value(0, 1, breathe).over(PULSE_PERIOD).loops(0);
}

void DieButton::play_reveal_pop()
{
    constexpr float FROM = 0.55f;
    constexpr double LENGTH = 0.26;
    if (_queue_index >= 0)
        return;
    // Scale the whole button: the scale of the face follows the pointer, which may already be here.
    set_scale(FROM);
    _popping = tween(*this).scale(1).over(Motion::dur(LENGTH)).curve(BACK_OUT);
}

void DieButton::play_reject_animation()
{
    constexpr double STEP = 0.05;
    _shaking.kill();
    _face.set_visual_offset({});
    auto shake = tween(_face);
    for (const float place : {8.f, -6.f, 4.f, 0.f})
        shake.offset_x(place).over(STEP).curve(SINE_IN_OUT).then();
    _shaking = shake;
}

void DieButton::draw_over(Canvas& canvas)
{
    if (_queue_index < 0)
        return;
    const float side = BADGE_SIZE * std::min(_base_scale, 1.4f);
    const Rect disc{{size().x - side * 0.7f, -side * 0.3f}, Vec2(side)};
    canvas.rounded(disc, side / 2, Color{0.06f, 0.07f, 0.11f, 0.92f});
    canvas.rounded_outline(disc, side / 2, 2, Color{1, 1, 1, 0.85f});
    const TextLayout number(
        std::to_string(_queue_index + 2), {.font = {.family = "display"}, .size = std::floor(side * 0.55f)});
    canvas.layout(number, disc.center() - number.size() * 0.5f, Color());
}
