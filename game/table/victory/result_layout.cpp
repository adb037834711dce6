/*
 * Measures the three children at the column's width and places them in one or two columns.
 * `content_height` and `arrange` both use `_heights`, so the measured height matches the
 * placement.
 */
#include "game/table/victory/result_layout.h"

void ResultLayout::set_wide(bool wide)
{
    if (std::exchange(_is_wide, wide) != wide)
        content_changed();
}

void ResultLayout::set_page(float height)
{
    if (std::exchange(_page, height) != height)
        content_changed();
}

ResultLayout::Heights ResultLayout::_heights(float column) const
{
    const auto height = [&](std::size_t part) { return height_in(*parts()[part], column); };
    return {height(0), height(1), height(2)};
}

float ResultLayout::content_height(float width) const
{
    const Heights needed = _heights(column_width(width));
    // With a gap of 20 and heights of 100, 300 and 150 for header, picture and rest, one column
    // needs 590 and two need 300.
    const float texts = needed.header + _gap + needed.rest;
    return _is_wide ? std::max(texts, needed.picture) : texts + _gap + needed.picture;
}

void ResultLayout::arrange()
{
    const float column = column_width(size().x);
    const Heights needed = _heights(column);
    const auto place = [&](std::size_t part, Vec2 at, float height) { put(*parts()[part], {at, {column, height}}); };
    const float below_header = needed.header + _gap;
    if (_is_wide) {
        const float right = column + _gap, top = std::round((size().y - below_header - needed.rest) / 2);
        place(0, {right, top}, needed.header);
        // Centred in the page if the layout is taller: a picture of 400 in a page of 600 starts at
        // 100. One that is too tall starts at 0.
        place(1, {0, std::max(std::round((std::min(size().y, _page) - needed.picture) / 2), 0.f)}, needed.picture);
        place(2, {right, top + below_header}, needed.rest);
    } else {
        place(0, {0, 0}, needed.header);
        place(1, {0, below_header}, needed.picture);
        place(2, {0, below_header + needed.picture + _gap}, needed.rest);
    }
}
