/*
 * Calculates where a seat's control stands in the free band beside the board. Callers may first
 * move the focus with away_from_yard(), then ask center_for() for the middle of the control.
 * Positions are worked out on two axes, along the band and across it, so one calculation serves
 * all four sides. Sizes go in unrotated, and footprint() turns them into the area taken on the
 * screen.
 */
#include "game/table/hud/seats/seat_anchor.h"
#include <glm/gtc/constants.hpp>

float SeatAnchor::facing_for(SeatSide side)
{
    constexpr float QUARTER = glm::half_pi<float>();
    switch (side) {
    case SeatSide::TOP:
        return 2 * QUARTER;
    case SeatSide::LEFT:
        return QUARTER;
    case SeatSide::RIGHT:
        return -QUARTER;
    default:
        return 0;
    }
}

Vec2 SeatAnchor::outward() const
{
    // Indexed by `side`, so the order must match SeatSide: left, top, right, bottom.
    static constexpr Vec2 WAYS[] = {{-1, 0}, {0, -1}, {1, 0}, {0, 1}};
    return WAYS[int(side)];
}

bool SeatAnchor::is_quarter_turned() const
{
    // The sine is near 0 or 1 for the angles of facing_for(); the threshold in between absorbs
    // rounding errors.
    return std::abs(std::sin(facing)) > 0.5f;
}

Vec2 SeatAnchor::footprint(Vec2 local_size) const
{
    // At a quarter turn, 100 x 40 becomes 40 x 100.
    const float across = std::abs(std::cos(facing));
    const float along = std::abs(std::sin(facing));
    return {local_size.x * across + local_size.y * along, local_size.x * along + local_size.y * across};
}

Vec2 SeatAnchor::local_limits() const
{
    // A zone with a negative size counts as having no room.
    const Vec2 room = glm::max(zone.size, Vec2(0));
    return is_quarter_turned() ? Vec2(room.y, room.x) : room;
}

SeatAnchor SeatAnchor::away_from_yard(float distance) const
{
    const int along = runs_horizontally() ? 0 : 1;
    const float from = zone.position[along], to = zone.end()[along];
    const float yard = std::clamp(focus[along], from, to);
    // In a band from 0 to 400 with the yard at 100, a distance of 60 gives 40. A distance of 150
    // would give -50, so the control goes to 250 instead. A huge distance ends at 400.
    const float back = yard < zone.center()[along] ? -distance : distance;
    const bool has_room = yard + back >= from && yard + back <= to;
    SeatAnchor other = *this;
    other.focus[along] = has_room ? yard + back : std::clamp(yard - back, from, to);
    return other;
}

/// Returns the place nearest to `wish` where an object of this length fits between two bounds, or their middle if it
/// has no room.
static float _slid(float wish, float from, float length, float own_length)
{
    // Without room the clamp's lower bound would exceed its upper one, which std::clamp does not
    // allow.
    return length <= own_length ? from + length / 2
                                : std::clamp(wish, from + own_length / 2, from + length - own_length / 2);
}

Vec2 SeatAnchor::center_for(Vec2 local_size, float band_align) const
{
    const Vec2 own = footprint(local_size);
    const int along = runs_horizontally() ? 0 : 1;
    const int across = 1 - along;
    Vec2 center = zone.center();
    center[along] = _slid(focus[along], zone.position[along], zone.size[along], own[along]);

    const bool board_comes_first = side == SeatSide::BOTTOM || side == SeatSide::RIGHT;
    const float outwards = board_comes_first ? 1.f : -1.f;
    const float board_edge = board_comes_first ? zone.position[across] : zone.end()[across];
    const float spare = std::max(zone.size[across] - own[across], 0.f);
    // With a band 100 deep and a control 40 deep, 60 are spare: alignment 0 puts the middle 20
    // from the board, 0.5 puts it at 50 and 1 at 80. A control deeper than the band starts at the
    // board and sticks out on the far side.
    center[across] = board_edge + outwards * (own[across] / 2 + spare * std::clamp(band_align, 0.f, 1.f));

    // Applied last, so staying on the screen takes precedence over the band.
    if (!bounds.is_empty())
        for (const int axis : {0, 1})
            center[axis] = _slid(center[axis], bounds.position[axis], bounds.size[axis], own[axis]);
    return center;
}
