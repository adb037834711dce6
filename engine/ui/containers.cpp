/*
 * Three containers that differ in the space they offer each child: Flow wraps children into rows,
 * Margin gives all of them the same inner area, and Center gives each its own size in the middle.
 * Each hands that space to put(), which applies the child's alignment. Their content heights
 * repeat the width rules of arrange(), so that the height asked for fits the result.
 */
#include "engine/ui/containers.h"

// Flow ----------------------------------------------------------------------------------------------------------------

void Flow::set_gaps(Vec2 gaps)
{
    if (std::exchange(_gaps, gaps) != gaps)
        content_changed();
}

void Flow::set_packing(Align packing)
{
    if (std::exchange(_packing, packing) != packing)
        content_changed();
}

float Flow::content_natural_width() const
{
    // The size is unsigned, so without the check an empty list would give a huge number of gaps.
    float width = parts().empty() ? 0 : _gaps.x * float(parts().size() - 1);
    for (const Control* part : parts())
        width += part->natural_width();
    return width;
}

// Measuring and placing share this one pass, so both break the rows at the same children. At a
// width of 200 with gaps of 8, two children of 90 take 188; a third would need 286 and starts a
// new row.
template <class Put> float Flow::_flow(float width, Put put) const
{
    const auto& all = parts();
    const auto width_of = [&](const Control* part) {
        return std::max(part->minimum_width(), std::min(part->natural_width(), width));
    };
    float y = 0;
    for (std::size_t first = 0, next = 0; first < all.size(); first = next) {
        // The first child of a row is taken even if it is too wide, so every round gets at least
        // one child further.
        float length = width_of(all[first]);
        float height = all[first]->height_for(length);
        for (next = first + 1; next < all.size(); next++) {
            const float longer = length + _gaps.x + width_of(all[next]);
            // The tolerance keeps rounding errors from wrapping a row that just fits.
            if (longer > width + 0.01f)
                break;
            length = longer;
            height = std::max(height, all[next]->height_for(width_of(all[next])));
        }
        const float free = std::max(0.0f, width - length);
        float x = _packing == Align::CENTER ? free / 2 : _packing == Align::END ? free : 0;
        for (std::size_t i = first; i < next; i++) {
            put(*all[i], Rect{{x, y}, {width_of(all[i]), height}});
            x += width_of(all[i]) + _gaps.x;
        }
        y += height + _gaps.y;
    }
    // Every row added a gap below itself, and the last one has to go.
    return all.empty() ? 0 : y - _gaps.y;
}

float Flow::content_height(float width) const
{
    return _flow(width, [](Control&, const Rect&) { });
}

void Flow::arrange()
{
    _flow(size().x, [this](Control& part, const Rect& room) { put(part, room); });
}

// Margin --------------------------------------------------------------------------------------------------------------

void Margin::set_margins(const Sides& margins)
{
    if (_margins == margins)
        return;
    _margins = margins;
    content_changed();
}

float Margin::content_width() const
{
    return widest_minimum() + _margins.total().x;
}

float Margin::content_natural_width() const
{
    return widest_natural() + _margins.total().x;
}

float Margin::content_height(float width) const
{
    // With margins of 10 on all sides and a width of 200, the children are measured at 180, and 20
    // is added to their height.
    return highest_for(width - _margins.total().x) + _margins.total().y;
}

void Margin::arrange()
{
    for (Control* part : parts())
        put(*part, {{_margins.left, _margins.top}, size() - _margins.total()});
}

// Center --------------------------------------------------------------------------------------------------------------

void Center::arrange()
{
    for (Control* part : parts()) {
        const float width = std::max(part->minimum_width(), std::min(part->natural_width(), size().x));
        const Vec2 part_size(width, part->height_for(width));
        // The space is exactly as large as the child, so even one that fills its room isn't
        // stretched by put().
        put(*part, {(size() - part_size) * 0.5f, part_size});
    }
}

float Center::content_height(float width) const
{
    float height = 0;
    for (const Control* part : parts())
        height =
            std::max(height, part->height_for(std::max(part->minimum_width(), std::min(part->natural_width(), width))));
    return height;
}
