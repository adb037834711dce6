#pragma once
#include "game/table/hud/seats/seat_anchor.h"
#include <map>
#include <span>

/// Shares the room around a board among its seats: those at the top and the bottom of an upright screen, or at the two
/// sides of a wide one, each have the band on their side.
struct SeatScreenLayout {
    using Anchors = std::map<int, SeatAnchor>;

    /// `seat_points`: where each seat's yard appears. Nothing where board or bounds have no size.
    static Anchors resolve(const Rect& board, std::span<const Vec2> seat_points, const Rect& bounds,
        std::span<const Rect> obstacles, bool facing, float board_gap = 8, float obstacle_gap = 8);

    /// The free room on that side: the largest part that no obstacle cuts off.
    static Rect band(SeatSide side, const Rect& board, const Rect& bounds, std::span<const Rect> obstacles,
        float board_gap, float obstacle_gap);
    static Rect cut(const Rect& rect, const Rect& obstacle);
    static float thickness(const Rect& band, SeatSide side);
    /// `bands`: by side.
    static bool uses_top_bottom(std::span<const Rect, 4> bands);
};
