#pragma once
#include "engine/ui/containers.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/text_field.h"

/// A whole number, typed or stepped.
class NumberField : public Row {
public:
    explicit NumberField(int from = 0, int to = 100);
    /// What is being typed counts already; anything but a number leaves the value as it was.
    int value() const;
    /// Silent; kept within the range.
    void set_value(int value);
    void set_range(int from, int to);
    void set_editable(bool editable);
    bool is_editable() const { return _field.is_editable(); }

    /// By the player's action only: a step, or a number typed, once something else is pressed or gets the focus.
    Signal<int> changed;

protected:
    void ready() override;

private:
    int _within_range(int value) const { return std::clamp(value, _from, std::max(_from, _to)); }
    void _choose(int value);
    void _refresh();

    int _from, _to;
    int _value; ///< without what is being typed
    Button& _less = add<Button>("−", "NumberButton");
    TextField& _field = add<TextField>();
    Button& _more = add<Button>("+", "NumberButton");
};
