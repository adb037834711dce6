#pragma once
#include "engine/ui/control.h"

/// Lets the player choose a value along a line. Theme: boxes "track", "fill", "knob"; numbers "track_height",
/// "knob_size".
class Slider : public Control {
public:
    /// `step` 0: any value in the range.
    explicit Slider(double from = 0, double to = 1, double step = 0);
    double value() const { return _value; }
    /// Clamps the value to the range and rounds it to a step. Emits no signal.
    void set_value(double value);
    void set_range(double from, double to, double step = 0);
    double from() const { return _from; }
    double to() const { return _to; }
    void set_disabled(bool disabled);
    bool is_disabled() const { return _is_disabled; }

    /// Emits each new value while the player moves the knob.
    Signal<double> changed;
    /// Emits the final value after a release or a key.
    Signal<double> settled;

protected:
    float content_width() const override;
    float content_height(float width) const override;
    void draw(Canvas& canvas) override;
    bool pointer_event(const InputEvent& event) override;
    bool key_event(const InputEvent& event) override;
    void focus_change() override { queue_redraw(); }
    std::string_view theme_type() const override { return "Slider"; }

private:
    double _fitted(double value) const;
    void _choose(double value);
    void _follow(Vec2 point);

    double _from, _to, _step;
    double _value;
    Vec2 _pressed_at{0};
    bool _is_held = false;
    bool _is_moved = false;
    bool _is_disabled = false;
};
