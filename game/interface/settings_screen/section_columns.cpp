/*
 * Stacks cards in columns of equal width. Measuring and arranging share _place_cards, so the
 * reported height matches the layout.
 */
#include "game/interface/settings_screen/section_columns.h"

template <class Place> float SectionColumns::_place_cards(float width, Place place) const
{
    // Adding one gap to the width counts a gap for each column: 1000 with a minimum of 320 and a
    // gap of 20 gives 1020 / 340 = 3.
    const int count = std::max(int((width + _gap) / (std::max(_min_width, 1.f) + _gap)), 1);
    const float column_width = std::floor((width - _gap * float(count - 1)) / float(count));
    std::vector<float> ends(std::size_t(count), 0.f);
    for (Control* card : parts()) {
        const auto shortest = std::ranges::min_element(ends);
        const float left = float(shortest - ends.begin()) * (column_width + _gap);
        const float height = height_in(*card, column_width);
        place(*card, Rect{{left, *shortest}, {column_width, height}});
        *shortest += height + _gap;
    }
    // Each end includes a gap below its last card. Without cards the result is 0, not negative.
    return std::max(*std::ranges::max_element(ends) - _gap, 0.f);
}

float SectionColumns::content_height(float width) const
{
    return _place_cards(width, [](Control&, const Rect&) { });
}

void SectionColumns::arrange()
{
    _place_cards(size().x, [this](Control& card, const Rect& rect) { put(card, rect); });
}
