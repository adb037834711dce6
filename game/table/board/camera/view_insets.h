#pragma once
#include "engine/ui/draw/style_box.h"
#include <span>

// How a square board finds its place between panels. All in units of a view whose upper left corner is the origin.

/// Of each side: in less room than that, the board rather goes below the panels.
inline constexpr float LEAST_BOARD_SHARE = 0.3f;

inline float shorter_side(Vec2 size)
{
    return std::min(size.x, size.y);
}
inline float longer_side(Vec2 size)
{
    return std::max(size.x, size.y);
}
/// What the insets leave of a view.
Rect free_rect_for(Vec2 view, const Sides& insets);
/// The square that a board takes in a free rectangle.
Rect board_square_in(const Rect& free);
/// Insets of at least `base`, the same left and right, that keep the board clear of all `obstacles`, as large and as
/// central as can be.
Sides solve_view_insets(Vec2 view, std::span<const Rect> obstacles, const Sides& base = {});
/// Each side the larger of the two.
Sides widest(const Sides& a, const Sides& b);
