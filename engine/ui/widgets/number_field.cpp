/*
 * Joins a text field and two buttons into one whole number. Buttons, Enter, a press outside and
 * the loss of focus all confirm through `_choose`, which compares with the stored `_value`, so a
 * number that is confirmed twice is reported once.
 */
#include "engine/ui/widgets/number_field.h"
#include "engine/scene/tree.h"
#include <charconv>

NumberField::NumberField(int from, int to) : Row(6), _from(from), _to(to), _value(from)
{
    _field.set_horizontal(Align::FILL, 1);
    _field.set_text_align(HorizontalAlign::CENTER);
    _field.set_keyboard(KeyboardKind::NUMBER);
    _less.pressed.connect(this, [this] { _choose(value() - 1); });
    _more.pressed.connect(this, [this] { _choose(value() + 1); });
    _field.submitted.connect(this, [this] { _choose(value()); });
    _field.focus_changed.connect(this, [this](bool has_focus) {
        if (!has_focus)
            _choose(value());
    });
    _refresh();
}

void NumberField::ready()
{
    // A press on a button doesn't take the focus from the field, so a typed number is confirmed here.
    tree().input().listen(*this, Input::FIRST, [this](const InputEvent& event) {
        if (event.kind == InputEvent::Kind::PRESS && _field.has_focus() && !_field.covers(event.position))
            _choose(value());
        return false;
    });
}

int NumberField::value() const
{
    int typed = _value;
    const std::string& text = _field.text();
    // Leaves `typed` as it was if the text doesn't begin with a number or the number doesn't fit
    // an int. "12a" counts as 12.
    std::from_chars(text.data(), text.data() + text.size(), typed);
    return _within_range(typed);
}

void NumberField::set_value(int value)
{
    _value = _within_range(value);
    _refresh();
}

void NumberField::set_range(int from, int to)
{
    _from = from;
    _to = to;
    // Reads the field with the new limits already set: 80 becomes 50 when the range shrinks to 0
    // to 50. This also takes over a half-typed number without a signal.
    set_value(value());
}

void NumberField::set_editable(bool editable)
{
    _field.set_editable(editable);
    set_value(value());
}

void NumberField::_choose(int value)
{
    const int before = _value;
    set_value(value);
    if (_value != before)
        changed.emit(_value);
}

void NumberField::_refresh()
{
    // Replaces what was typed by the value that counts, so 500 turns into 100 if that is the upper
    // limit.
    _field.set_text(std::to_string(_value));
    _less.set_disabled(!is_editable() || _value <= _from);
    _more.set_disabled(!is_editable() || _value >= _to);
}
