#pragma once
#include "engine/ui/containers.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/text_field.h"

/// A whole number that the player types or changes with two buttons.
class NumberField : public Row {
public:
    explicit NumberField(int from = 0, int to = 100);
    /// Includes what is being typed. Anything but a number leaves the value unchanged.
    int value() const;
    /// Clamps the value to the range. Emits no signal.
    void set_value(int value);
    void set_range(int from, int to);
    void set_editable(bool editable);
    bool is_editable() const { return _field.is_editable(); }

    /// Emitted when the player changes the value with a button, or by typing. A typed number counts when the player
    /// presses Enter or anything outside the field, or when the field loses the focus.
    Signal<int> changed;

protected:
    void ready() override;

private:
    int _within_range(int value) const { return std::clamp(value, _from, std::max(_from, _to)); }
    void _choose(int value);
    void _refresh();

    int _from, _to;
    int _value; ///< excludes what is being typed
    Button& _less = add<Button>("−", "NumberButton");
    TextField& _field = add<TextField>();
    Button& _more = add<Button>("+", "NumberButton");
};
