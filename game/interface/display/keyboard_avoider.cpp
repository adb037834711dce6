/*
 * Follows the focus, the keyboard's height and the field's position, and lifts the outermost
 * container around the focused text field just far enough. Every trigger goes through
 * `_follow_focus`, which either raises the field or releases it. `_target` and `_lift` describe
 * the one control that is raised at a time. On devices without a screen keyboard nothing is
 * connected.
 */
#include "game/interface/display/keyboard_avoider.h"
#include "engine/platform/device.h"
#include "engine/scene/tree.h"
#include "engine/ui/container.h"
#include "engine/ui/interface.h"
#include "engine/ui/widgets/text_field.h"

void KeyboardAvoider::ready()
{
    auto* device = find_service<Device>();
    auto* interface = find_service<Interface>();
    if (!device || !interface || !device->facts().has_screen_keyboard)
        return;
    device->keyboard_changed.connect(this, &KeyboardAvoider::_follow_focus);
    interface->focus_changed.connect(this, [this] { _follow_focus(); });
    // The field can only move while frames are drawn, so check its position in each of them. This requests no frames
    // itself.
    tree().frame_started.connect(this, [this] {
        // `_target` counts too, so that a control still raised is let down after the keyboard has
        // closed.
        if (_target || is_keyboard_open())
            _follow_focus();
    });
}

void KeyboardAvoider::_follow_focus()
{
    Control* focused = service<Interface>().focused();
    if (is_text_field(focused))
        raise_above_keyboard(focused, keyboard_height());
    else
        release();
}

float KeyboardAvoider::keyboard_height() const
{
    const auto* device = find_service<Device>();
    const auto* interface = find_service<Interface>();
    if (!device || !interface || !device->facts().has_screen_keyboard)
        return 0;
    return keyboard_height_in_view(device->facts().keyboard_height, device->facts().window_size.y, interface->size().y);
}

float KeyboardAvoider::keyboard_height_in_view(float keyboard_px, float window_px, float view_px)
{
    // A keyboard of 900 pixels in a window of 2400 covers 300 units of a view 800 high.
    return keyboard_px <= 0 || window_px <= 0 ? 0 : keyboard_px * view_px / window_px;
}

bool KeyboardAvoider::is_text_field(const Control* control)
{
    const auto* field = dynamic_cast<const TextField*>(control);
    return field && field->is_editable();
}

Control* KeyboardAvoider::resolve_lift_target(Control& field)
{
    Control* target = &field;
    while (auto* container = dynamic_cast<Container*>(target->parent()))
        target = container;
    return target;
}

void KeyboardAvoider::raise_above_keyboard(Control* field, float keyboard_height)
{
    if (!field || !field->is_in_tree() || keyboard_height <= 0) {
        release();
        return;
    }
    Control* target = resolve_lift_target(*field);
    if (_target != target) {
        // The former target must be back in place, and the lift at 0, before the new one is
        // measured.
        release();
        _target = target;
    }
    const Rect rect = field->interface_rect(); // includes the current lift
    const float keyboard_top = field->interface().size().y - keyboard_height;
    const float hidden_height = rect.end().y + CLEARANCE - keyboard_top;
    const float max_lift = _lift + std::max(rect.position.y, 0.0f);
    // In a view 800 high with a keyboard of 300, a field ending at 640 needs 640 + 16 - 500 = 156.
    // In the next frame it ends at 484, nothing is hidden and the lift stays 156. The upper limit
    // keeps the top of the field on screen.
    _set_lift(std::clamp(_lift + hidden_height, 0.0f, max_lift));
}

void KeyboardAvoider::release()
{
    // `_set_lift` moves the control through `_target`, so the pointer is cleared afterwards.
    _set_lift(0);
    _target = nullptr;
}

void KeyboardAvoider::_set_lift(float lift)
{
    if (std::abs(lift - _lift) < 0.01f)
        return;
    const float former = std::exchange(_lift, lift);
    if (_target)
        _target->set_visual_offset(_target->visual_offset() - Vec2(0, lift - former));
    lift_changed.emit(_lift);
}
