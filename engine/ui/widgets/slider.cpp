/*
 * Turns presses, moves and arrow keys into a value between two ends and draws a knob there. Player
 * input passes through _choose(), which fits the value and emits `changed` if it is new; a release
 * or a key then emits `settled`. _follow() and draw() share one geometry, in which the knob's
 * centre travels from half a knob to the width less half a knob, so both must change together.
 */
#include "engine/ui/widgets/slider.h"
#include "engine/scene/tree.h"
#include "engine/ui/draw/canvas.h"
#include "engine/ui/interface.h"

Slider::Slider(double from, double to, double step) : _from(from), _to(to), _step(step), _value(from)
{
    set_pointer_mode(PointerMode::STOP);
    set_focus_mode(FocusMode::KEYBOARD);
    set_pointer_shape(PointerShape::HAND);
}

double Slider::_fitted(double value) const
{
    // Steps count from `_from`: with 10 and step 4, 17 becomes 18. Clamping comes last, so in a
    // range from 0 to 10 the value 10 rounds to 12 and ends at 10, which keeps the end reachable.
    if (_step > 0)
        value = _from + std::round((value - _from) / _step) * _step;
    // The range may run backwards, but std::clamp needs its bounds in order.
    return std::clamp(value, std::min(_from, _to), std::max(_from, _to));
}

void Slider::set_value(double value)
{
    if (std::exchange(_value, _fitted(value)) != _value)
        queue_redraw();
}

void Slider::set_range(double from, double to, double step)
{
    _from = from;
    _to = to;
    _step = step;
    _value = _fitted(_value);
    queue_redraw();
}

void Slider::set_disabled(bool disabled)
{
    _is_disabled = disabled;
    // Gives up a press in progress, so its release emits no `settled`.
    _is_held = false;
    queue_redraw();
}

float Slider::content_width() const
{
    return theme_number("knob_size") * 3;
}

float Slider::content_height(float) const
{
    constexpr float FINGER = 48;
    return std::max(theme_number("knob_size"), FINGER);
}

/// Sets a value that the player has chosen.
void Slider::_choose(double value)
{
    value = _fitted(value);
    if (value == _value)
        return;
    set_value(value);
    changed.emit(value);
}

void Slider::_follow(Vec2 point)
{
    const float knob = theme_number("knob_size");
    // With width 200 and knob 20, x = 55 gives 45 / 180 = 0.25. The max avoids a division by zero
    // in a control no wider than its knob.
    const double share = (point.x - knob / 2) / std::max(size().x - knob, 1.0f);
    _choose(_from + (_to - _from) * std::clamp(share, 0.0, 1.0));
}

bool Slider::pointer_event(const InputEvent& event)
{
    // A finger may be about to scroll the page, so it only moves the knob once it moves sideways.
    constexpr float SIDEWAYS = 6;
    if (_is_disabled)
        return false;
    if (event.is_tap_down()) {
        _is_held = true;
        _is_moved = !event.is_touch();
        _pressed_at = event.position;
        if (_is_moved)
            _follow(event.position);
        return true;
    }
    if (!_is_held)
        return false;
    if (event.kind == InputEvent::Kind::MOVE) {
        const Vec2 distance = glm::abs(event.position - _pressed_at);
        // Once set, this stays set for the rest of the press, so later vertical movement doesn't
        // release the knob. A distance of (8, 3) sets it, (8, 12) doesn't.
        _is_moved |= distance.x > SIDEWAYS && distance.x > distance.y;
        if (_is_moved)
            _follow(event.position);
        return _is_moved;
    }
    if (event.is_tap_up()) {
        _is_held = false;
        const Weak<Slider> self(this);
        // A touch that never moved sideways sets the value here, on release. A cancelled one keeps
        // the value reached so far and emits no `settled`.
        if (!event.is_cancelled)
            _follow(event.position);
        if (self && !event.is_cancelled)
            settled.emit(_value);
        return true;
    }
    return false;
}

bool Slider::key_event(const InputEvent& event)
{
    const int direction = event.key == Key::RIGHT ? 1 : event.key == Key::LEFT ? -1 : 0;
    if (event.kind != InputEvent::Kind::KEY_DOWN || direction == 0 || _is_disabled)
        return false;
    const Weak<Slider> self(this);
    // Without steps, a key moves by a twentieth of the range, such as 0.05 for 0 to 1.
    _choose(_value + direction * (_step > 0 ? _step : (_to - _from) / 20));
    if (self)
        settled.emit(_value);
    return true;
}

void Slider::draw(Canvas& canvas)
{
    const float knob = theme_number("knob_size");
    const float thickness = theme_number("track_height");
    // An empty range would divide by zero; its knob rests at the left.
    const double share = _to == _from ? 0 : (_value - _from) / (_to - _from);
    const float x = knob / 2 + float(share) * (size().x - knob);
    const float top = (size().y - thickness) / 2;
    canvas.box(theme_box("track"), {{knob / 2, top}, {size().x - knob, thickness}});
    if (!_is_disabled)
        canvas.box(theme_box("fill"), {{knob / 2, top}, {x - knob / 2, thickness}});
    const Rect place{{x - knob / 2, (size().y - knob) / 2}, Vec2(knob)};
    canvas.box(theme_box("knob"), place);
    if (has_focus() && interface().shows_focus())
        canvas.box(theme_box("focus"), place);
}
