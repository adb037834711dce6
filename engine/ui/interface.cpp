/*
 * Manages a set of controls: their size, theme, layout, hover and focus. `attach` ties it to the
 * tree, whose `laying_out` signal drives `lay_out`. If `_needs_layout` is set, this places the top
 * controls and then lets `_emit_changes` tell the handlers, which may cause another round.
 * Handlers may also destroy controls, so the notifications after layout and focus changes go
 * through weak references that are checked again before each call.
 */
#include "engine/ui/interface.h"
#include "engine/base/log.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/layer.h"
#include "engine/ui/layout_report.h"
#include "engine/ui/widgets/scroll_view.h"

Interface::Interface() : _report(std::make_unique<LayoutReport>())
{
    _tooltip_timer.timeout.connect(this, &Interface::_show_tooltip);
}

Interface::~Interface() = default;

Interface* Interface::around(const Node& node)
{
    if (auto* own = node.above<Interface>())
        return own;
    return find_service<Interface>();
}

void Interface::attach()
{
    Tree& tree = this->tree();
    tree.laying_out.connect(this, &Interface::lay_out);
    locale_changed.connect(this, &Interface::_change_language);
    // Just the interface found as the service takes the tree's input and adopts controls that have
    // no interface yet. Others stop after connecting layout and language.
    if (find_service<Interface>() != this)
        return;
    tree.input().listen(*this, Input::WIDGETS, [this](const InputEvent& event) { return dispatch(event); });
    // Controls that entered the tree before their interface.
    for (Control* control : tree.root().all<Control>())
        if (!control->_interface)
            control->attach();
}

/// Controls that outlive their interface are shown nowhere.
void Interface::detach()
{
    while (!_tops.empty()) {
        Control* top = _tops.back();
        for (Control* control : top->all<Control>())
            if (control->_interface == this)
                control->detach();
        top->detach();
    }
}

// Size and theme ------------------------------------------------------------------------------------------------------

void Interface::set_window(Vec2 pixels, float factor)
{
    const float stretch = std::min(pixels.x / BASE_SIZE.x, pixels.y / BASE_SIZE.y);
    // With a factor of 1, a window twice as wide but 1.5 times as high as `BASE_SIZE` gets 1.5, so
    // the base area still fits. The lower limit prevents a division by zero if the window has no
    // width or height.
    const float pixels_per_unit = std::max(stretch * factor, 0.01f);
    set_size(pixels / pixels_per_unit, pixels_per_unit);
    if (auto* device = find_service<Device>())
        device->set_pixels_per_unit(pixels_per_unit);
}

void Interface::set_size(Vec2 units, float pixels_per_unit)
{
    if (_size == units && _pixels_per_unit == pixels_per_unit)
        return;
    _size = units;
    _pixels_per_unit = pixels_per_unit;
    _needs_layout = true;
    request_draw();
    resized.emit();
}

void Interface::set_theme(std::shared_ptr<const Theme> theme)
{
    _theme = std::move(theme);
    for (Control* top : std::vector(_tops))
        top->_theme_changed_below();
}

const Theme* Interface::theme() const
{
    const auto* view = dynamic_cast<const Control*>(parent());
    // Without a theme of its own, an interface inside a control uses that of the interface around
    // it, and so on outwards. The result may be null.
    return _theme || !view || !view->is_in_tree() ? _theme.get() : view->interface().theme();
}

void Interface::_change_language()
{
    for (Control* top : std::vector(_tops))
        top->_language_changed_below();
}

// Controls ------------------------------------------------------------------------------------------------------------

/// The sort key of a control: its layer, then its path from the root.
static std::vector<int> _place(const Node* node)
{
    std::vector<int> place;
    const int layer = Layer::of(*node);
    // Indices are collected from the node upwards and then reversed: child 2 of the root's child 0
    // in layer 5 gives {5, 0, 2}. Compared element by element, the layer decides first, a parent
    // precedes its children, and siblings follow their index.
    for (; node->parent(); node = node->parent())
        place.push_back(node->index());
    place.push_back(layer);
    std::ranges::reverse(place);
    return place;
}

std::vector<Control*> Interface::top_controls() const
{
    auto sorted = _tops;
    if (sorted.size() > 1)
        std::ranges::sort(sorted, {}, _place);
    return sorted;
}

void Interface::_forget(Control& control, bool is_destroyed)
{
    std::erase(_tops, &control);
    // A control being destroyed is just struck from the list, since `_hidden` would call its
    // methods and emit its signal.
    if (is_destroyed)
        return;
    if (_press_now.scroll.get() == &control)
        _press_now.scroll = {};
    _hidden(control);
    request_draw();
}

void Interface::_hidden(Control& control)
{
    if (_press_now.control == &control && !control.is_shown())
        _cancel_press();
    if (_focused == &control)
        focus(nullptr);
    // Cleared before the handlers run, so that a repeated call stops here and `hover_changed` is
    // emitted once.
    if (!std::exchange(control._is_hovered, false))
        return;
    _hide_tooltip();
    std::erase_if(_hovered, [&](const auto& hovered) { return hovered == &control; });
    control.hover_change();
    control.hover_changed.emit(false);
}

// Layout --------------------------------------------------------------------------------------------------------------

void Interface::lay_out()
{
    // Handlers may change the layout again, but it has to settle.
    constexpr int MOST_ROUNDS = 12;
    if (_is_laying_out || !_needs_layout)
        return;
    int round = 0;
    while (_needs_layout && round++ < MOST_ROUNDS) {
        // Reset before the layout, so that a request made by a handler leads to another round. If
        // the rounds run out, the flag stays set and the next `laying_out` tries again.
        _needs_layout = false;
        _is_laying_out = true;
        for (Control* top : _tops)
            if (top->is_shown()) {
                top->_place_by_anchors();
                top->_lay_out(*_report);
            }
        _is_laying_out = false;
        _emit_changes();
    }
    if (_needs_layout)
        log_warning("Interface : la mise en page ne se stabilise pas.");
    // Controls may have moved under a resting pointer. During a press, hover is left as it is.
    if (!_press_now.is_on)
        _hover(_mouse);
    laid_out.emit();
}

void Interface::_emit_changes()
{
    // Taking the list leaves an empty one, which collects for the next round while handlers run.
    for (const auto& control : std::exchange(_report->resized, {})) {
        if (control)
            control->resize();
        if (control)
            control->resized.emit();
    }
    for (const auto& control : std::exchange(_report->arranged, {}))
        if (control)
            control->_arranged();
    for (const auto& control : std::exchange(_report->watched, {})) {
        if (!control)
            continue;
        const Vec2 size = control->minimum_size();
        if (std::exchange(control->_reported_minimum, size) != size)
            control->minimum_size_changed.emit();
    }
}

void Interface::request_draw()
{
    if (is_in_tree())
        tree().request_draw();
}

// Focus ---------------------------------------------------------------------------------------------------------------

void Interface::focus(Control* control)
{
    const Weak<Control> old = _focused;
    if (old == control)
        return;
    // Set before anyone is told, so that `has_focus` is already right for both the old and the new
    // control. The last signal reads `_focused` again, as a handler may have moved the focus
    // meanwhile.
    _focused = Weak<Control>(control);
    for (const Weak<Control>& one : {old, _focused}) {
        if (one)
            one->focus_change();
        if (one)
            one->focus_changed.emit(one->has_focus());
    }
    focus_changed.emit(_focused.get());
}
