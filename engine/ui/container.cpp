/*
 * Holds what the containers have in common: the list of children that take part, their
 * measurements, and the placing of one child in its space. Layout runs from _arrange_children() to
 * the arrange() of the derived class, which calls put() for its parts; floating children follow,
 * placed by their anchors.
 */
#include "engine/ui/container.h"
#include "engine/ui/interface.h"
#include "engine/ui/layout_report.h"

const std::vector<Control*>& Container::parts() const
{
    const auto& controls = _controls();
    if (_knows_parts)
        return _parts;
    _knows_parts = true;
    _parts.clear();
    for (Control* child : controls)
        if (child->is_visible() && !child->is_floating())
            _parts.push_back(child);
    return _parts;
}

void Container::_arrange_children()
{
    arrange();
    for (Control* child : _controls())
        if (child->is_floating() && child->is_visible())
            child->_place_by_anchors();
    if (arranged.has_listeners())
        report_arranged();
}

void Container::report_arranged()
{
    interface()._report->arranged.push_back(*this);
}

float Container::width_in(const Control& child, float room)
{
    const float least = child.minimum_width();
    // The minimum wins over the room. A child with a minimum of 50 and a natural width of 120 gets
    // 100 in a room of 100, but 50 in a room of 40, and sticks out.
    return std::max(least, child.horizontal() == Align::FILL ? room : std::min(child.natural_width(), room));
}

/// The distance from the start of an item that leaves `free` of its space unused.
static float _indent(float free, Align align)
{
    return align == Align::CENTER ? free / 2 : align == Align::END ? free : 0;
}

void Container::put(Control& child, const Rect& room)
{
    // The width must be settled first, since the height depends on it.
    Vec2 size(width_in(child, room.size.x), 0);
    size.y = child.height_for(size.x);
    if (child.vertical() == Align::FILL)
        size.y = std::max(size.y, room.size.y);
    // Negative if the child is larger than its room. Centred, it then sticks out equally on both
    // sides.
    const Vec2 free = room.size - size;
    child._set_rect(
        {room.position + Vec2(_indent(free.x, child.horizontal()), _indent(free.y, child.vertical())), size});
}

float Container::widest_minimum() const
{
    float widest = 0;
    for (const Control* part : parts())
        widest = std::max(widest, part->minimum_width());
    return widest;
}

float Container::widest_natural() const
{
    float widest = 0;
    for (const Control* part : parts())
        widest = std::max(widest, part->natural_width());
    return widest;
}

float Container::highest_for(float width) const
{
    float highest = 0;
    for (const Control* part : parts())
        highest = std::max(highest, height_in(*part, width));
    return highest;
}
