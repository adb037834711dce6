/*
 * Lays out children along one axis, after taking the gaps off the length they share. A row shares
 * out its width first, because the height of each child follows from the width it gets; a column
 * gives every child the full width and shares out the height. Measuring and arranging use the same
 * helpers, so that they agree.
 */
#include "engine/ui/containers.h"

void Box::set_direction(Direction direction)
{
    if (std::exchange(_direction, direction) != direction)
        content_changed();
}

void Box::set_gap(float gap)
{
    if (std::exchange(_gap, gap) != gap)
        content_changed();
}

void Box::set_packing(Align packing)
{
    _packing = packing;
    content_changed();
}

std::vector<float> Box::_widths_in(float width) const
{
    std::vector<Claim> claims;
    claims.reserve(parts().size());
    for (const Control* part : parts())
        claims.push_back({part->minimum_width(), part->natural_width(), part->horizontal_share()});
    return share_out(claims, width - _gaps());
}

std::vector<float> Box::_heights_in(Vec2 size) const
{
    std::vector<Claim> claims;
    claims.reserve(parts().size());
    for (const Control* part : parts()) {
        // At a given width a child has just one height, so least and natural are equal. Only
        // children with a share can grow beyond it.
        const float height = height_in(*part, size.x);
        claims.push_back({height, height, part->vertical_share()});
    }
    return share_out(claims, size.y - _gaps());
}

float Box::content_width() const
{
    if (_direction == COLUMN)
        return widest_minimum();
    float width = _gaps();
    for (const Control* part : parts())
        width += part->minimum_width();
    return width;
}

float Box::content_natural_width() const
{
    if (_direction == COLUMN)
        return widest_natural();
    float width = _gaps();
    for (const Control* part : parts())
        width += part->natural_width();
    return width;
}

float Box::content_height(float width) const
{
    const auto& all = parts();
    if (_direction == COLUMN) {
        float height = _gaps();
        for (const Control* part : all)
            height += height_in(*part, width);
        return height;
    }
    const auto widths = _widths_in(width);
    float height = 0;
    for (std::size_t i = 0; i < all.size(); i++)
        height = std::max(height, height_in(*all[i], widths[i]));
    return height;
}

void Box::arrange()
{
    const auto& all = parts();
    const auto lengths = _direction == ROW ? _widths_in(size().x) : _heights_in(size());
    float at = 0;
    // In a row 300 wide, two children of 100 and a gap of 8 leave 92 free, so CENTER starts at 46.
    // If the children need more than there is, they start at 0 and run over the end.
    if (_packing == Align::CENTER || _packing == Align::END) {
        float free = (_direction == ROW ? size().x : size().y) - _gaps();
        for (const float length : lengths)
            free -= length;
        at = std::max(0.0f, _packing == Align::CENTER ? free / 2 : free);
    }
    for (std::size_t i = 0; i < all.size(); i++) {
        if (_direction == ROW)
            put(*all[i], {{at, 0}, {lengths[i], size().y}});
        else
            put(*all[i], {{0, at}, {size().x, lengths[i]}});
        at += lengths[i] + _gap;
    }
}
