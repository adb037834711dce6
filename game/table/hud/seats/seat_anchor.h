#pragma once
#include "engine/base/geometry.h"

/// Which side of the board a seat's controls stand on.
enum class SeatSide { LEFT, TOP, RIGHT, BOTTOM };

/// Where the controls of a seat may stand on a shared table, and how they are turned.
struct SeatAnchor {
    int seat = -1;
    SeatSide side = SeatSide::BOTTOM;
    Rect zone; ///< the free band along that side of the board
    Rect bounds; ///< of all that can be seen
    Vec2 focus{0}; ///< the seat's yard: its controls stand as near to it as they can
    float facing = 0; ///< in radians; 0: as on any screen

    /// Turned so that whoever sits at that side reads them.
    static float facing_for(SeatSide side);
    bool runs_horizontally() const { return side == SeatSide::TOP || side == SeatSide::BOTTOM; }
    /// Towards the edge of the screen.
    Vec2 outward() const;
    bool is_quarter_turned() const;
    /// It runs along a side of the board, and what stands there is read from below.
    bool is_column() const { return !runs_horizontally() && !is_quarter_turned(); }
    /// The upright room that something of that size takes when it is turned.
    Vec2 footprint(Vec2 local_size) const;
    /// The most room there is, as the turned one sees it.
    Vec2 local_limits() const;
    /// The same band, for what stands so far along it from the yard: behind it where there is room, else before it, and
    /// no further than at the other end.
    SeatAnchor away_from_yard(float distance) const;
    /// The middle of something of that size. `band_align`: 0 at the board, 1 at the edge of the screen.
    Vec2 center_for(Vec2 local_size, float band_align = 0.5f) const;
};

/// What the layer of seats places. See SeatAnchorLayer.
class SeatFollower {
public:
    /// Comes before it is placed: it may choose its size by the anchor.
    virtual void apply_seat_anchor(const SeatAnchor& anchor) = 0;
    virtual float seat_band_align(float default_align) const { return default_align; }
    /// How far along the band it stands from the seat's yard.
    virtual float distance_from_yard(const SeatAnchor&) const { return 0; }

protected:
    static constexpr float AT_OTHER_END = 1e6f;
    ~SeatFollower() = default;
};
