#pragma once
#include "engine/ui/draw/style_box.h"
#include <span>

// Places a square board between panels. All values are in the units of a view whose origin is its upper left corner.

/// The free area counts as at least this share of each of the view's sides. If there is less room, the board extends
/// under the panels.
inline constexpr float LEAST_BOARD_SHARE = 0.3f;

inline float shorter_side(Vec2 size)
{
    return std::min(size.x, size.y);
}
inline float longer_side(Vec2 size)
{
    return std::max(size.x, size.y);
}
/// Returns the area of the view that the insets leave free.
Rect free_rect_for(Vec2 view, const Sides& insets);
/// Returns the square that a board takes in a free area.
Rect board_square_in(const Rect& free);
/// Returns insets that keep the board clear of all `obstacles`, and as large and central as possible. They are at least
/// `base`, and the same on the left and right.
Sides solve_view_insets(Vec2 view, std::span<const Rect> obstacles, const Sides& base = {});
/// Returns the larger of the two insets for each side.
Sides widest(const Sides& a, const Sides& b);
