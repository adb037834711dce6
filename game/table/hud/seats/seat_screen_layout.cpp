/*
 * Computes which strip of the screen each seat gets around the board. `resolve` builds one band
 * for each side with `band`, which starts from the whole strip between board and screen edge and
 * lets `cut` shrink it for each obstacle in turn. The thinner band of each opposite pair then
 * decides whether all seats use top and bottom or left and right. Nothing is kept between calls.
 */
#include "game/table/hud/seats/seat_screen_layout.h"

static float _area(const Rect& rect)
{
    return rect.is_empty() ? 0 : rect.size.x * rect.size.y;
}

static Rect _between(Vec2 from, Vec2 to)
{
    // Corners in the wrong order give a size of 0 instead of a negative one, so a strip that
    // doesn't exist counts as empty.
    return {from, glm::max(to - from, Vec2(0))};
}

Rect SeatScreenLayout::cut(const Rect& rect, const Rect& obstacle)
{
    if (rect.is_empty() || rect.intersection(obstacle).is_empty())
        return rect;
    const Vec2 from = rect.position, to = rect.end();
    // Starts with an empty rectangle, which stays the result if the obstacle covers everything.
    // With a `rect` of 400 x 100 and an obstacle over its upper right 100 x 50, the part below has
    // an area of 20000 and the part on the left 30000, so the left one wins. If areas are equal,
    // the earlier part stays.
    Rect largest{rect.center(), {}};
    for (const Rect& part : {_between(from, {to.x, obstacle.position.y}), _between({from.x, obstacle.end().y}, to),
             _between(from, {obstacle.position.x, to.y}), _between({obstacle.end().x, from.y}, to)})
        if (_area(part) > _area(largest))
            largest = part;
    return largest;
}

Rect SeatScreenLayout::band(SeatSide side, const Rect& board, const Rect& bounds, std::span<const Rect> obstacles,
    float board_gap, float obstacle_gap)
{
    const Vec2 from = bounds.position, to = bounds.end();
    Rect free;
    switch (side) {
    case SeatSide::LEFT:
        free = _between(from, {board.position.x - board_gap, to.y});
        break;
    case SeatSide::TOP:
        free = _between(from, {to.x, board.position.y - board_gap});
        break;
    case SeatSide::RIGHT:
        free = _between({board.end().x + board_gap, from.y}, to);
        break;
    case SeatSide::BOTTOM:
        free = _between({from.x, board.end().y + board_gap}, to);
        break;
    }
    // Each cut works on what the last one left, so the order of the obstacles can change the
    // result.
    for (const Rect& obstacle : obstacles)
        if (!obstacle.is_empty())
            free = cut(free, obstacle.grown(obstacle_gap));
    return free;
}

float SeatScreenLayout::thickness(const Rect& band, SeatSide side)
{
    const bool is_horizontal = side == SeatSide::TOP || side == SeatSide::BOTTOM;
    return std::max(is_horizontal ? band.size.y : band.size.x, 0.f);
}

bool SeatScreenLayout::uses_top_bottom(std::span<const Rect, 4> bands)
{
    const auto thinner = [&](SeatSide a, SeatSide b) {
        return std::min(thickness(bands[std::size_t(a)], a), thickness(bands[std::size_t(b)], b));
    };
    // A tie goes to top and bottom. If the thicknesses are 190 and 120 above and below, but 150 on
    // both sides, 120 is compared with 150 and the seats go left and right.
    return thinner(SeatSide::TOP, SeatSide::BOTTOM) >= thinner(SeatSide::LEFT, SeatSide::RIGHT);
}

SeatScreenLayout::Anchors SeatScreenLayout::resolve(const Rect& board, std::span<const Vec2> seat_points,
    const Rect& bounds, std::span<const Rect> obstacles, bool facing, float board_gap, float obstacle_gap)
{
    Anchors anchors;
    if (board.is_empty() || bounds.is_empty())
        return anchors;
    std::array<Rect, 4> bands;
    for (const SeatSide side : {SeatSide::LEFT, SeatSide::TOP, SeatSide::RIGHT, SeatSide::BOTTOM})
        bands[std::size_t(side)] = band(side, board, bounds, obstacles, board_gap, obstacle_gap);
    const bool is_upright = uses_top_bottom(bands);
    const Vec2 middle = board.center();
    for (int seat = 0; seat < int(seat_points.size()); seat++) {
        const Vec2 point = seat_points[std::size_t(seat)];
        // A yard exactly in the middle counts as bottom or right. Seats on the same side all get
        // the whole band, not a share of it.
        const SeatSide side = is_upright ? (point.y < middle.y ? SeatSide::TOP : SeatSide::BOTTOM)
                                         : (point.x < middle.x ? SeatSide::LEFT : SeatSide::RIGHT);
        anchors[seat] = {
            seat, side, bands[std::size_t(side)], bounds, point, facing ? SeatAnchor::facing_for(side) : 0};
    }
    return anchors;
}
