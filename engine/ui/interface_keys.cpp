#include "engine/ui/interface.h"
#include "engine/ui/widgets/scroll_view.h"
#include <glm/geometric.hpp>

/// Returns the controls that can get the focus by keys. Controls that are covered or outside the screen don't count,
/// but those scrolled out of sight do, since they can be scrolled back.
std::vector<Control*> Interface::_reachable() const
{
    std::vector<Control*> found;
    const auto consider = [&](Control* control) {
        if (control->focus_mode() == FocusMode::NONE || !control->is_shown())
            return;
        const Control* target = control;
        Vec2 point = control->center();
        for (const Control* above = control->_parent_control(); above; above = above->_parent_control())
            if (dynamic_cast<const ScrollView*>(above) && !above->covers(point)) {
                target = above;
                point = above->center();
            }
        const Control* front = Rect{{}, _size}.contains(point) ? control_at(point) : nullptr;
        if (front && (front == target || target->is_ancestor_of(*front)))
            found.push_back(control);
    };
    for (Control* top : top_controls()) {
        consider(top);
        for (Control* control : top->all<Control>())
            if (&control->interface() == this)
                consider(control);
    }
    return found;
}

/// Tab moves the focus to the next control in order, arrow keys to the nearest one in their direction.
bool Interface::_move_focus(const InputEvent& event)
{
    const bool is_tab = event.key == Key::TAB;
    Vec2 direction(0);
    if (event.key == Key::LEFT || event.key == Key::RIGHT)
        direction.x = event.key == Key::LEFT ? -1 : 1;
    if (event.key == Key::UP || event.key == Key::DOWN)
        direction.y = event.key == Key::UP ? -1 : 1;
    if (!is_tab && (direction == Vec2(0) || !_focused))
        return false;
    const auto all = _reachable();
    if (all.empty())
        return false;
    Control* next = nullptr;
    if (is_tab) {
        const auto at = std::ranges::find(all, _focused.get());
        if (at == all.end())
            next = event.shift ? all.back() : all.front();
        else if (event.shift)
            next = at == all.begin() ? all.back() : *(at - 1);
        else
            next = at + 1 == all.end() ? all.front() : *(at + 1);
    } else {
        // The page scrolls to its end before the focus leaves it.
        const auto* page = _focused->above<ScrollView>();
        const bool stays = page && page->_can_drag(direction);
        float nearest = 1e9f;
        for (Control* other : all) {
            const Vec2 to = other->center() - _focused->center();
            const float along = glm::dot(to, direction);
            const float aside = std::abs(to.x * direction.y - to.y * direction.x);
            const float distance = along + 2 * aside + (stays && !page->is_ancestor_of(*other) ? 1e6f : 0);
            if (other != _focused.get() && along > 1 && distance < nearest) {
                nearest = distance;
                next = other;
            }
        }
    }
    if (!next)
        return false;
    _shows_focus = true;
    focus(next);
    next->queue_redraw();
    _reveal(*next);
    return true;
}

void Interface::_reveal(const Control& control)
{
    for (Control* above = control._parent_control(); above; above = above->_parent_control())
        if (auto* scroll = dynamic_cast<ScrollView*>(above))
            scroll->reveal(control, 16);
}
