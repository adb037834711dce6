/*
 * Works out how much space controls need and places them from the top down. Needs are cached in
 * each control; `content_changed` drops them on the way up, and `_mark_above` leaves a trail of
 * flags by which `_lay_out` later finds the controls concerned. `_request_place` sets a
 * provisional rectangle at once, and the layout pass then applies minimum sizes through
 * `_anchored_rect`. A control gets its rectangle before its children do, since their anchors refer
 * to its size.
 */
#include "engine/ui/container.h"
#include "engine/ui/interface.h"
#include "engine/ui/layout_report.h"

// Minimum and natural size --------------------------------------------------------------------------------------------

float Control::minimum_width() const
{
    if (_minimum_width < 0)
        _minimum_width = std::max(_own_minimum.x, content_width());
    return _minimum_width;
}

float Control::natural_width() const
{
    if (_natural_width < 0)
        _natural_width = std::max(minimum_width(), content_natural_width());
    return _natural_width;
}

float Control::height_for(float width) const
{
    // Only the latest width is remembered, so asking for two widths in turn measures the content
    // each time.
    if (_height < 0 || _height_width != width) {
        _height = std::max(_own_minimum.y, content_height(width));
        _height_width = width;
    }
    return _height;
}

Vec2 Control::minimum_size() const
{
    // Before the first layout the width is 0 and the natural width stands in for it. With a
    // minimum of 80, a current width of 50 is measured as 80.
    const float width = _rect.size.x > 0 ? std::max(_rect.size.x, minimum_width()) : natural_width();
    return {minimum_width(), height_for(width)};
}

void Control::set_minimum_size(Vec2 size)
{
    if (_own_minimum == size)
        return;
    _own_minimum = size;
    content_changed();
}

void Control::content_changed()
{
    for (Control* control = this; control; control = control->_parent_control()) {
        const bool was_known = control->_minimum_width >= 0 || control->_natural_width >= 0 || control->_height >= 0;
        // A control above with no known sizes that already waits to be arranged has been through
        // this, and so have those above it. The control itself is never a reason to stop.
        if (!was_known && control->_needs_arranging && control != this)
            break;
        control->_minimum_width = control->_natural_width = control->_height = -1;
        control->_needs_arranging = true;
        // No signal is emitted here; controls with listeners are only noted in the report.
        if (_interface && control->minimum_size_changed.has_listeners())
            _interface->_report->watched.emplace_back(control);
    }
    _mark_above();
}

void Control::set_horizontal(Align align, float share)
{
    _horizontal = align;
    _horizontal_share = share;
    _request_place();
}

void Control::set_vertical(Align align, float share)
{
    _vertical = align;
    _vertical_share = share;
    _request_place();
}

// Placing -------------------------------------------------------------------------------------------------------------

bool Control::_is_placed_by_container() const
{
    const Control* above = _parent_control();
    return !_is_floating && above && above->_is_container();
}

Vec2 Control::_parent_size() const
{
    const Control* above = _parent_control();
    // A top control is measured against the interface. Outside the tree there is no room, so
    // anchors count for nothing.
    return above ? above->_rect.size : _interface ? _interface->size() : Vec2(0);
}

/// Extends a span that is shorter than `least` in the direction of `grow`.
static void _grow(float& from, float& to, float least, Grow grow)
{
    const float lack = least - (to - from);
    if (lack <= 0)
        return;
    // For a span from 100 to 120 that needs 50, the lack is 30: END gives 100 to 150, START 70 to
    // 120, BOTH 85 to 135.
    const float before = grow == Grow::START ? lack : grow == Grow::BOTH ? lack / 2 : 0;
    from -= before;
    to += lack - before;
}

Rect Control::_anchored_rect(Vec2 room) const
{
    Vec2 from(room.x * _anchors.left + _offsets.left, room.y * _anchors.top + _offsets.top);
    Vec2 to(room.x * _anchors.right + _offsets.right, room.y * _anchors.bottom + _offsets.bottom);
    // Without a width from its anchors, a control gets its natural width.
    const float least = to.x > from.x ? minimum_width() : std::max(minimum_width(), std::min(natural_width(), room.x));
    _grow(from.x, to.x, least, _grow_horizontal);
    // The width must be settled first, because wrapped content needs a height that depends on it.
    _grow(from.y, to.y, height_for(to.x - from.x), _grow_vertical);
    return {from, to - from};
}

/// Has the control placed again after a change of its position or its needs.
void Control::_request_place()
{
    Control* above = _parent_control();
    if (_is_placed_by_container())
        return above->content_changed();
    const Vec2 room = _parent_size();
    const Vec2 from(room.x * _anchors.left + _offsets.left, room.y * _anchors.top + _offsets.top);
    const Vec2 to(room.x * _anchors.right + _offsets.right, room.y * _anchors.bottom + _offsets.bottom);
    // Lets `position` and `size` answer at once, still without regard to the minimum size. Edges
    // that have crossed give a size of 0, not a negative one.
    _set_rect({from, glm::max(to - from, Vec2(0))});
    // `_mark_above` only leads the pass to the parent; without this flag the parent wouldn't place
    // its children again.
    if (above)
        above->_needs_arranging = true;
    _mark_above();
}

void Control::_set_rect(const Rect& rect)
{
    if (_rect == rect)
        return;
    // A new size affects the children's anchors and the recorded drawing. A mere move keeps both
    // and only needs a new frame.
    if (_rect.size != rect.size) {
        _needs_arranging = true;
        _needs_recording = true;
        _mark_unrecorded();
        _mark_above();
    }
    _rect = rect;
    _appearance_changed();
}

/// Tells all controls above that this one needs layout. During a layout pass they find out by themselves.
void Control::_mark_above()
{
    // `_lay_out` visits the visible children after arranging them, so it meets their new flags
    // anyway.
    if (_interface && _interface->_is_laying_out)
        return;
    Control* above = _parent_control();
    for (; above && !above->_has_unarranged; above = above->_parent_control())
        above->_has_unarranged = true;
    // `above` is null only if the loop reached the top. If it stopped earlier, the rest of the way
    // was already marked.
    if (!above && _interface)
        _interface->_needs_layout = true;
}

void Control::_arrange_children()
{
    for (Control* child : _controls())
        if (child->is_visible())
            child->_place_by_anchors();
}

/// Places the children, then their children. No game code runs meanwhile: signals are emitted afterwards, from
/// `report`.
void Control::_lay_out(LayoutReport& report)
{
    if (!_interface) // a handler has called `lay_out` while only a part of the page has entered or left the tree
        return;
    // Compares with the size last reported, so several changes between two passes give one report,
    // and a size that has returned to its old value gives none.
    if (_rect.size != _reported_size) {
        _reported_size = _rect.size;
        report.resized.push_back(this);
    }
    if (!_needs_arranging && !_has_unarranged)
        return;
    // Cleared before arranging, so a request made meanwhile stays set for a later pass.
    if (std::exchange(_needs_arranging, false))
        _arrange_children();
    _has_unarranged = false;
    // Hidden children keep their flags; `shown_change` marks the way to them again once they are
    // shown.
    for (Control* child : _controls())
        if (child->is_visible())
            child->_lay_out(report);
}
