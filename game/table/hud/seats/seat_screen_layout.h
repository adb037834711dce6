#pragma once
#include "game/table/hud/seats/seat_anchor.h"
#include <map>
#include <span>

/// Divides the room around a board among its seats. They share the bands above and below the board or, if those are
/// thinner, the bands on its left and right.
struct SeatScreenLayout {
    using Anchors = std::map<int, SeatAnchor>;

    /// `seat_points` are the positions of the seats' yards on the screen. With `facing`, the controls are rotated
    /// towards the players. Returns no anchors if `board` or `bounds` is empty.
    static Anchors resolve(const Rect& board, std::span<const Vec2> seat_points, const Rect& bounds,
        std::span<const Rect> obstacles, bool facing, float board_gap = 8, float obstacle_gap = 8);

    /// Returns the free room on that side: the largest part that no obstacle cuts off.
    static Rect band(SeatSide side, const Rect& board, const Rect& bounds, std::span<const Rect> obstacles,
        float board_gap, float obstacle_gap);
    /// Returns the largest part of `rect` that is above, below or beside the obstacle.
    static Rect cut(const Rect& rect, const Rect& obstacle);
    static float thickness(const Rect& band, SeatSide side);
    /// True if the seats share the bands above and below the board. `bands` is indexed by side.
    static bool uses_top_bottom(std::span<const Rect, 4> bands);
};
