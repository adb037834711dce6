/*
 * Tracks which controls are under the mouse and shows the tooltip they offer. Each new position
 * gives a new list; controls that entered or left it are told, and any such change hides the
 * tooltip and restarts its timer. The tooltip's text comes from the topmost control in that list
 * that has one.
 */
#include "engine/scene/tree.h"
#include "engine/ui/interface.h"
#include "engine/ui/layer.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"

static constexpr Vec2 NOWHERE{-1e6f};

void Interface::_hover(Vec2 point)
{
    const auto now = point == NOWHERE ? std::vector<Control*>() : _controls_under(point);
    if (now.empty() && _hovered.empty())
        return;
    const auto before = std::exchange(_hovered, std::vector<Weak<Control>>(now.begin(), now.end()));
    PointerShape shape = PointerShape::ARROW;
    for (const Control* control : now)
        if (shape == PointerShape::ARROW)
            shape = control->pointer_shape();
    if (std::exchange(_shape, shape) != shape)
        if (auto* device = find_service<Device>())
            device->set_pointer_shape(shape);

    const auto set_hovered = [](const Weak<Control>& control, bool is_hovered) {
        if (!control || control->_is_hovered == is_hovered)
            return false;
        control->_is_hovered = is_hovered;
        control->hover_change();
        // `hover_change` may have destroyed the control.
        if (control)
            control->hover_changed.emit(is_hovered);
        return true;
    };
    bool is_new = false;
    for (const auto& control : before)
        if (control && std::ranges::find(now, control.get()) == now.end())
            is_new |= set_hovered(control, false);
    // Goes through a copy, because a listener that causes another `_hover` replaces the member.
    for (const auto& control : std::vector(_hovered))
        is_new |= set_hovered(control, true);
    if (is_new) {
        _hide_tooltip();
        _tooltip_timer.start(0.6, false, Pace::REAL);
    }
}

void Interface::forget_mouse()
{
    _hover(_mouse = NOWHERE);
}

void Interface::_show_tooltip()
{
    std::string text;
    for (const auto& control : _hovered)
        if (control && text.empty())
            text = control->tooltip_text();
    if (text.empty())
        return;
    auto& layer = add<Layer>(1000);
    auto& panel = layer.add<PanelBox>("Tooltip");
    auto& label = panel.add<Label>(text, "Tooltip");
    panel.set_pointer_mode(PointerMode::IGNORE);
    label.set_pointer_mode(PointerMode::IGNORE);
    label.set_translated(false);
    label.set_wrap(true);
    const float width = std::min(panel.natural_width(), 360.0f);
    const Vec2 size(width, panel.height_for(width));
    // With the mouse at y = 700 of 720, a panel 40 high would end at 758, so it moves above the
    // mouse, to 652. The outer `max` below wins over the `min`: a panel that is too large keeps
    // its top left corner in sight.
    Vec2 at = _mouse + Vec2(12, 18);
    if (at.y + size.y > _size.y)
        at.y = _mouse.y - size.y - 8;
    panel.place({}, {});
    panel.set_position(glm::max(Vec2(4), glm::min(at, _size - size - 4.0f)));
    panel.set_size(size);
    _tooltip = Weak<Node>(layer);
}

void Control::set_tooltip(std::string text)
{
    // The exchange returns the old text, which is compared with the new one. Only a tooltip that
    // is showing is rebuilt, without waiting for the timer.
    if (std::exchange(_tooltip, std::move(text)) == _tooltip || !_is_hovered || !_interface || !_interface->_tooltip)
        return;
    _interface->_hide_tooltip();
    _interface->_show_tooltip();
}

void Interface::_hide_tooltip()
{
    // This also drops a tooltip that is still waiting for its time.
    _tooltip_timer.stop();
    if (_tooltip)
        _tooltip->queue_free();
}
