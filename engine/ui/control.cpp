/*
 * Keeps a control's links to the tree, its transform and its language in step with changes.
 * Setters store a value and pass the change on: geometry goes to `_request_place`, looks go to
 * `_appearance_changed`, and new drawings go to `queue_redraw`. Marks then travel up through
 * `_parent_control` and stop where the way is already marked, while extents and child lists are
 * worked out again when next asked for. A parent must be attached before its children, because
 * they take their interface from it.
 */
#include "engine/ui/control.h"
#include "engine/base/translation.h"
#include "engine/ui/draw/drawing.h"
#include "engine/ui/interface.h"

Control::Control() = default;

Control::~Control()
{
    if (_interface)
        _interface->_forget(*this, true);
}

// Tree ----------------------------------------------------------------------------------------------------------------

Control* Control::_parent_control() const
{
    // Outside the tree `_parent` is null, so the node's own parent is asked instead. Theme lookups
    // and size changes therefore also work in a branch that isn't attached yet.
    return _interface ? _parent : dynamic_cast<Control*>(parent());
}

const std::vector<Control*>& Control::_controls() const
{
    // `children_change` clears this flag. Child nodes that aren't controls are left out of the
    // list.
    if (!std::exchange(_knows_children, true)) {
        _control_children.clear();
        for (Node* child : own_children())
            if (auto* control = dynamic_cast<Control*>(child))
                _control_children.push_back(control);
    }
    return _control_children;
}

const std::vector<Control*>& Control::_in_draw_order() const
{
    const auto& all = _controls();
    if (std::ranges::none_of(all, &Control::_draw_order))
        return all;
    // `upper_bound` inserts behind equal orders, so siblings of the same order keep their order in
    // the tree: 0, -1, 0 gives second, first, third. The next call refills this same list, so the
    // result must not be kept.
    _sorted_children.clear();
    for (Control* child : all)
        _sorted_children.insert(
            std::ranges::upper_bound(_sorted_children, child->_draw_order, {}, &Control::_draw_order), child);
    return _sorted_children;
}

void Control::attach()
{
    _parent = dynamic_cast<Control*>(parent());
    _interface = _parent ? _parent->_interface : Interface::around(*this);
    if (!_interface)
        return;
    if (!_parent)
        _interface->_tops.push_back(this);
    _needs_arranging = _has_unarranged = _needs_recording = _has_unrecorded = true;
    // Both ways up begin at the parent. This control's own flags are already set, so
    // `_mark_unrecorded` would stop here at once.
    _mark_above();
    if (_parent)
        _parent->_mark_unrecorded();
    _theme_changed();
}

void Control::detach()
{
    // Comes first, while `_interface` and `_parent` still tell where the control was.
    if (_interface)
        _interface->_forget(*this);
    _interface = nullptr;
    _parent = nullptr;
}

void Control::shown_change()
{
    if (!_interface)
        return;
    if (!is_shown())
        return _interface->_hidden(*this);
    // The layout pass skips hidden controls but clears `_has_unarranged` above them, so work still
    // waiting in here has to be announced again.
    _mark_above();
    if (_parent)
        _parent->_mark_unrecorded();
}

void Control::children_change()
{
    _knows_children = _knows_parts = false;
    content_changed();
    _appearance_changed();
}

// Position ------------------------------------------------------------------------------------------------------------

void Control::place(const Sides& anchors, const Sides& offsets)
{
    if (_anchors == anchors && _offsets == offsets)
        return;
    _anchors = anchors;
    _offsets = offsets;
    _request_place();
}

void Control::set_position(Vec2 position)
{
    // Moving opposite offsets by the same amount keeps the size: from x = 10 to x = 30, left and
    // right both increase by 20.
    const Vec2 by = position - _rect.position;
    place(_anchors, {_offsets.left + by.x, _offsets.top + by.y, _offsets.right + by.x, _offsets.bottom + by.y});
}

void Control::set_size(Vec2 size)
{
    const Vec2 room = _parent_size();
    const Vec2 end = _rect.position + size;
    const Vec2 start = _rect.position;
    // Solves edge = room * anchor + offset for the offset. With a parent 200 wide, both anchors at
    // 0.5, position 80 and width 60, the edges 80 and 140 become the offsets -20 and 40.
    place(_anchors,
        {start.x - room.x * _anchors.left, start.y - room.y * _anchors.top, end.x - room.x * _anchors.right,
            end.y - room.y * _anchors.bottom});
}

void Control::set_grow(Grow horizontal, Grow vertical)
{
    _grow_horizontal = horizontal;
    _grow_vertical = vertical;
    _request_place();
}

void Control::set_floating(bool floating)
{
    if (std::exchange(_is_floating, floating) == floating)
        return;
    if (Control* parent = _parent_control())
        parent->children_change();
}

// Appearance ----------------------------------------------------------------------------------------------------------

template <class T> static bool _changes(T& value, const T& to)
{
    if (value == to)
        return false;
    value = to;
    return true;
}

void Control::set_opacity(float opacity)
{
    if (_changes(_opacity, opacity))
        _appearance_changed();
}

void Control::set_tint(Color tint)
{
    if (_changes(_tint, tint))
        _appearance_changed();
}

void Control::set_visual_offset(Vec2 offset)
{
    if (_changes(_visual_offset, offset))
        _appearance_changed();
}

void Control::set_scale(Vec2 scale)
{
    if (_changes(_scale, scale))
        _appearance_changed();
}

void Control::set_rotation(float angle)
{
    if (_changes(_rotation, angle))
        _appearance_changed();
}

void Control::set_pivot(Vec2 share)
{
    if (_changes(_pivot, share))
        _appearance_changed();
}

void Control::set_clip(bool clip, const Sides& beyond)
{
    // Stored outside the condition below, because `||` would skip the second change when the first
    // one is found.
    const bool is_elsewhere = _changes(_visible_beyond, beyond);
    if (_changes(_clips, clip) || is_elsewhere)
        _appearance_changed();
}

Rect Control::_clip_area() const
{
    return {-Vec2(_visible_beyond.left, _visible_beyond.top), _rect.size + _visible_beyond.total()};
}

void Control::set_draw_order(int order)
{
    if (_changes(_draw_order, order))
        _appearance_changed();
}

void Control::queue_redraw()
{
    // The setters above only ask for a new frame; this also has the drawing itself recorded again.
    _needs_recording = true;
    _mark_unrecorded();
    _appearance_changed();
}

void Control::_mark_unrecorded()
{
    for (Control* control = this; control && !std::exchange(control->_has_unrecorded, true);)
        control = control->_parent_control();
}

void Control::_appearance_changed()
{
    // Done even while hidden or outside the tree, where no frame is requested, so that no outdated
    // extent is used later.
    _forget_extent();
    if (_interface && is_shown())
        _interface->request_draw();
}

/// The rectangle around everything that this control and those below it show, in own coordinates.
const Rect& Control::_extent() const
{
    if (std::exchange(_knows_extent, true))
        return _known_extent;
    Rect all = _clip_area();
    for (const Control* child : _controls()) {
        if (!child->is_visible())
            continue;
        // Asked for even if clipping then drops the result: `_forget_extent` relies on the extents
        // of visible children being known once this one is.
        const Rect part = around(child->to_parent(), child->_extent());
        if (!_clips || child->_draw_order < 0)
            all = all.merged(part);
    }
    for (const auto& drawing : {_under, _over})
        if (drawing)
            all = all.merged(drawing->bounds());
    return _known_extent = all;
}

/// If an extent is known, so are those of all visible controls below. So the way up can end at the first control whose
/// extent is unknown.
void Control::_forget_extent()
{
    for (Control* control = this; control && std::exchange(control->_knows_extent, false);)
        control = control->_parent_control();
}

Transform2D Control::to_parent() const
{
    if (_rotation == 0 && _scale == Vec2(1))
        return {.origin = _rect.position + _visual_offset};
    const Vec2 pivot = _pivot * _rect.size;
    Transform2D turned = Transform2D::make({}, _rotation, _scale);
    // Chosen so that the pivot stays where it was. At size 100 x 40 and scale 2, the pivot (50,
    // 20) would land on (100, 40), so the origin moves back by (50, 20).
    turned.origin = _rect.position + _visual_offset + pivot - turned.turned(pivot);
    return turned;
}

Transform2D Control::to_interface() const
{
    Transform2D whole = to_parent();
    // Each control above is multiplied from the left, so a point passes through the nearest
    // transform first.
    for (const Control* above = _parent_control(); above; above = above->_parent_control())
        whole = above->to_parent() * whole;
    return whole;
}

Rect Control::interface_rect() const
{
    return around(to_interface(), {{}, _rect.size});
}

// Focus and texts -----------------------------------------------------------------------------------------------------

void Control::set_focus_mode(FocusMode mode)
{
    _focus_mode = mode;
    // A control that can no longer take the focus must not keep it either.
    if (mode == FocusMode::NONE)
        release_focus();
}

void Control::grab_focus()
{
    if (_interface && _focus_mode != FocusMode::NONE)
        _interface->focus(this);
}

void Control::release_focus()
{
    // `has_focus` is true only if there is an interface, so the pointer isn't null here.
    if (has_focus())
        _interface->focus(nullptr);
}

bool Control::has_focus() const
{
    return _interface && _interface->focused() == this;
}

void Control::set_translated(bool translated)
{
    if (_changes(_is_translated, translated))
        _language_changed();
}

std::string Control::shown(const std::string& text) const
{
    return _is_translated ? tr(text) : text;
}

void Control::_language_changed()
{
    // Raised before `language_change` runs, so that results derived for the old version already
    // count as outdated there.
    _look_version++;
    content_changed();
    queue_redraw();
    language_change();
}

// Goes through a copy of the child list, since an override of `language_change` may add or remove
// children and so have the cached list refilled.
void Control::_language_changed_below()
{
    // Children first: a control that shortens its texts measures them.
    for (Control* child : std::vector(_controls()))
        child->_language_changed_below();
    _language_changed();
}
