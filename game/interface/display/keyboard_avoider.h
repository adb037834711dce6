#pragma once
#include "engine/scene/node.h"

class Control;

/// Keeps the text field that has the focus above the on-screen keyboard. Moves the control that contains the field up,
/// and back down when the keyboard or the focus is gone.
class KeyboardAvoider : public Node {
public:
    static constexpr float CLEARANCE = 16;

    /// Emits the current lift in interface units. 0: everything is back in its place.
    Signal<float> lift_changed;

    /// In interface units; 0 while the keyboard is closed.
    float keyboard_height() const;
    bool is_keyboard_open() const { return keyboard_height() > 0; }
    float current_lift() const { return _lift; }

    void raise_above_keyboard(Control* field, float keyboard_height);
    /// Moves the raised control back to its place.
    void release();

    /// Returns the nearest control, from the field upwards, that isn't placed by a container.
    static Control* resolve_lift_target(Control& field);
    static float keyboard_height_in_view(float keyboard_px, float window_px, float view_px);
    /// True for a text field that can be edited.
    static bool is_text_field(const Control* control);

private:
    void ready() override;
    void _follow_focus();
    void _set_lift(float lift);

    Weak<Control> _target;
    float _lift = 0;
};
