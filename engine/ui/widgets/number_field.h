#pragma once
#include "engine/ui/containers.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/text_field.h"

/// A whole number, typed or stepped.
class NumberField : public Row {
public:
    explicit NumberField(int from = 0, int to = 100);
    int value() const { return _value; }
    /// Silent; kept within the range.
    void set_value(int value);
    void set_range(int from, int to);
    void set_editable(bool editable);
    bool is_editable() const { return _field.is_editable(); }

    /// By the player's action only.
    Signal<int> changed;

private:
    void _choose(int value);
    void _read();
    void _refresh();

    int _from, _to, _value;
    Button& _less = add<Button>("−", "NumberButton");
    TextField& _field = add<TextField>();
    Button& _more = add<Button>("+", "NumberButton");
};
