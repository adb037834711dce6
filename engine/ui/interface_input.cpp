/*
 * Routes pointer and key events to controls. Presses and free mouse moves are offered to the
 * controls under the point, from the top down, until one uses them. A press is then held in
 * `_press_now`: its moves and its release go to the same control wherever the pointer is, unless a
 * ScrollView takes over. Wheel and key events climb from one control through its parents instead.
 * Handlers may destroy controls, so weak references are kept while events are sent.
 */
#include "engine/ui/interface.h"
#include "engine/ui/widgets/scroll_view.h"
#include <glm/geometric.hpp>

using Kind = InputEvent::Kind;

/// How far a finger must move to scroll the page instead of pressing.
static constexpr float DRAG_START = 10;

// Finding controls ----------------------------------------------------------------------------------------------------

/// Adds the controls at `point` from the top down. Returns true if one of them stops the pointer; only its parents are
/// added after it.
bool Interface::_collect(Control& control, Vec2 point, std::vector<Control*>& found)
{
    const Transform2D place = control.to_parent();
    // A control scaled to nothing has no inverse transform and can't be hit.
    if (!control.is_visible() || place.determinant() == 0)
        return false;
    const Vec2 inside = place.inverse() * point;
    // The grown extent is only a quick rejection for the whole subtree; `has_point` decides for
    // the control itself. Clipping has no such margin: outside the rectangle, neither the control
    // nor its children are hit.
    if (!control._extent().grown(Control::FINGER).contains(inside)
        || (control._clips && !Rect{{}, control.size()}.contains(inside)))
        return false;
    const auto& children = control._in_draw_order();
    const auto above = std::ranges::find_if(children, [](Control* child) { return child->draw_order() >= 0; });
    bool is_stopped = false;
    // Runs against the drawing order: children in front, the control, then children behind it. A
    // child that stops the pointer ends the search among its siblings, but the control itself is
    // still added. A STOP button in a panel that isn't IGNORE thus gives button, panel.
    for (auto child = children.end(); child != above && !is_stopped;)
        is_stopped = _collect(**--child, inside, found);
    if (control.pointer_mode() != PointerMode::IGNORE && control.has_point(inside)) {
        found.push_back(&control);
        is_stopped |= control.pointer_mode() == PointerMode::STOP;
    }
    for (auto child = above; child != children.begin() && !is_stopped;)
        is_stopped = _collect(**--child, inside, found);
    return is_stopped;
}

std::vector<Control*> Interface::_controls_under(Vec2 point) const
{
    std::vector<Control*> found;
    const auto tops = top_controls();
    for (std::size_t i = tops.size(); i-- > 0;)
        if (tops[i]->is_shown() && _collect(*tops[i], point, found))
            break;
    return found;
}

Control* Interface::control_at(Vec2 point) const
{
    const auto controls = _controls_under(point);
    return controls.empty() ? nullptr : controls.front();
}

static bool _stops(const Control* control)
{
    return control->pointer_mode() == PointerMode::STOP;
}

bool Interface::is_covered(Vec2 point) const
{
    return std::ranges::any_of(_controls_under(point), _stops);
}

// Events --------------------------------------------------------------------------------------------------------------

bool Interface::dispatch(const InputEvent& event)
{
    switch (event.kind) {
    case Kind::PRESS:
        return _press(event);
    case Kind::RELEASE:
        return _release(event);
    case Kind::MOVE:
        return _move(event);
    case Kind::WHEEL:
    case Kind::MAGNIFY:
        return _wheel(event);
    case Kind::LEAVE:
        forget_mouse();
        return false;
    case Kind::PAD_DOWN:
    case Kind::PAD_UP:
        return false;
    default:
        return _key(event);
    }
}

/// Sends the event to one control, in its own coordinates. Returns true if the control used it.
bool Interface::_send(Control& control, InputEvent event)
{
    // Listeners of `pointed` may destroy the control; the event then counts as unused.
    const Weak<Control> receiver(control);
    const Transform2D to_control = control.to_interface().inverse();
    event.position = to_control * event.position;
    // A movement has no origin: the full transform would wrongly add the control's offset to it.
    event.relative = to_control.turned(event.relative);
    control.pointed.emit(event);
    return receiver && receiver->pointer_event(event);
}

static std::vector<Weak<Control>> _weak(const std::vector<Control*>& controls)
{
    return {controls.begin(), controls.end()};
}

bool Interface::_press(const InputEvent& event)
{
    _hide_tooltip();
    if (std::exchange(_shows_focus, false) && _focused)
        _focused->queue_redraw();
    // Widgets only react to the first finger; a second one may still turn the board.
    if (event.finger > 0)
        return false;
    if (event.is_touch())
        forget_mouse();
    // Another button during a press goes to the same control and doesn't replace the press. It
    // counts as used even if that control is gone.
    if (_press_now.is_on) {
        if (_press_now.control)
            _send(*_press_now.control, event);
        return true;
    }
    // An event of the same frame may have rebuilt the page.
    lay_out();
    if (_stop_gliding_page(event))
        return true;
    const auto controls = _controls_under(event.position);
    const auto stopping = std::ranges::find_if(controls, _stops);
    // The topmost STOP control holds the press unless some control uses it. A press on a plain
    // panel is therefore held too and doesn't reach what lies behind the interface.
    Weak<Control> holder(stopping == controls.end() ? nullptr : *stopping);
    const bool is_stopped = stopping != controls.end();
    bool is_used = false;
    for (const auto& control : _weak(controls))
        if (control && _send(*control, event)) {
            holder = control;
            is_used = true;
            break;
        }
    if (!is_used && !is_stopped) {
        _end_text_input();
        return false;
    }
    _hold(holder, event);
    // Must follow `_hold`, which replaces the whole struct and so resets this flag. `_release`
    // reads it to decide whether the tap ends the text input.
    _press_now.is_idle = !is_used || dynamic_cast<ScrollView*>(holder.get());
    _focus_by_press(holder.get());
    return true;
}

/// Sends all events of this press to `control` until it ends.
void Interface::_hold(const Weak<Control>& control, const InputEvent& event)
{
    _press_now = {.control = control, .finger = event.finger, .button = event.button, .start = event.position};
    _press_now.last = event.position;
    _press_now.is_on = true;
}

/// A touch stops a page that is still gliding and presses nothing.
bool Interface::_stop_gliding_page(const InputEvent& event)
{
    for (Control* control = control_at(event.position); control; control = control->_parent_control()) {
        auto* scroll = dynamic_cast<ScrollView*>(control);
        if (!scroll || scroll->_speed == Vec2(0))
            continue;
        scroll->stop();
        // The view holds the press in place of the control that was touched, so further movement
        // can drag the page again.
        _hold(*control, event);
        return true;
    }
    return false;
}

// The nearest control from here upwards with FocusMode::ALL gets the focus. If there is none, the
// focus stays where it is.
void Interface::_focus_by_press(Control* control)
{
    for (; control; control = control->_parent_control())
        if (control->focus_mode() == FocusMode::ALL)
            return focus(control);
}

/// A tap outside a text field ends the text input.
void Interface::_end_text_input()
{
    if (_focused && _focused->focus_mode() == FocusMode::ALL)
        focus(nullptr);
}

bool Interface::_move(const InputEvent& event)
{
    if (!_press_now.is_on) {
        // No control holds this press, so its movement isn't for the interface either.
        if (event.is_touch() || event.is_held)
            return false;
        _hover(_mouse = event.position);
        for (const auto& control : std::vector(_hovered))
            if (control && _send(*control, event))
                return true;
        return is_covered(event.position);
    }
    if (event.finger != _press_now.finger)
        return false;
    const Vec2 before = std::exchange(_press_now.last, event.position);
    // The step is turned into the view's own coordinates, so that content in a scaled view keeps
    // up with the finger.
    if (_press_now.scroll)
        _press_now.scroll->_drag(_press_now.scroll->to_interface().inverse().turned(event.position - before));
    else if (_press_now.control) {
        // Once the control has used a single movement, it owns the press to the end and no view
        // can take it over.
        _press_now.is_owned |= _send(*_press_now.control, event);
        if (!_press_now.is_owned)
            _scroll_instead(event);
    }
    return true;
}

/// If the pressed control doesn't use the movement, the innermost view that can scroll in that direction takes the
/// press over.
void Interface::_scroll_instead(const InputEvent& event)
{
    // Measured from the start of the press, so that slow movements add up. Squares are compared:
    // (6, 8) gives 100 and starts the drag, (6, 7) gives 85 and doesn't.
    const Vec2 movement = event.position - _press_now.start;
    if (glm::dot(movement, movement) < DRAG_START * DRAG_START)
        return;
    for (Control* control = _press_now.control.get(); control; control = control->_parent_control()) {
        auto* scroll = dynamic_cast<ScrollView*>(control);
        if (!scroll || !scroll->_can_drag(control->to_interface().inverse().turned(movement)))
            continue;
        const Weak<ScrollView> view(scroll);
        // The control must get its cancelled release before the drag begins. Its handler may
        // remove the view, which is why the view is checked again afterwards.
        _cancel_press();
        if (!view || !view->is_in_tree())
            return;
        _press_now.scroll = view;
        view->_begin_drag();
        return;
    }
}

// Takes the control out of the press before telling it, so that it gets no more events. The press
// itself stays on: its finger still has to be followed and its release still belongs to the
// interface.
void Interface::_cancel_press()
{
    const Weak<Control> control = std::exchange(_press_now.control, {});
    InputEvent release{.kind = Kind::RELEASE, .position = _press_now.start, .finger = _press_now.finger};
    release.button = _press_now.button;
    release.is_cancelled = true;
    if (control)
        _send(*control, release);
}

bool Interface::_release(const InputEvent& event)
{
    if (!_press_now.is_on || event.finger != _press_now.finger)
        return false;
    // Only the button that began the press ends it. The release of another one is passed on and
    // the press continues.
    if (!event.is_touch() && event.button != _press_now.button) {
        if (_press_now.control)
            _send(*_press_now.control, event);
        return false; // the game may have received that button's press
    }
    // Cleared before any handler runs, so that handlers find no press in progress and one that
    // they start isn't wiped out.
    const Press press = std::exchange(_press_now, {});
    if (press.scroll)
        press.scroll->_end_drag();
    else if (press.control)
        _send(*press.control, event);
    // A tap on nothing in particular ends the text input; a drag that scrolled the page leaves it
    // alone.
    if (press.is_idle && !press.scroll)
        _end_text_input();
    // Hovering stood still during the press and catches up here.
    if (!event.is_touch())
        _hover(_mouse = event.position);
    return true;
}

/// Returns a control and all controls above it, from the innermost on.
static std::vector<Weak<Control>> _from(Control* control)
{
    std::vector<Weak<Control>> found;
    for (Node* node = control; node; node = node->parent())
        if (auto* above = dynamic_cast<Control*>(node))
            found.emplace_back(above);
        else
            break;
    return found;
}

// Offers the event to the topmost control and its parents, not to other controls behind them. An
// unused event still counts as taken over a STOP control, so that nothing behind the interface
// reacts to it.
bool Interface::_wheel(const InputEvent& event)
{
    for (const auto& control : _from(control_at(event.position)))
        if (control && _send(*control, event))
            return true;
    return is_covered(event.position);
}

// The focused control and its parents come first, so a control that uses arrow keys or Tab keeps
// them. Without a focus the list is empty, and Tab can still set one.
bool Interface::_key(const InputEvent& event)
{
    for (const auto& control : _from(_focused.get()))
        if (control && control->key_event(event))
            return true;
    return event.kind == Kind::KEY_DOWN && _move_focus(event);
}
