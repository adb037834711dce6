#pragma once
#include "engine/base/geometry.h"

/// Which side of the board a seat's controls stand on.
enum class SeatSide { LEFT, TOP, RIGHT, BOTTOM };

/// Where the controls of a seat may stand on a shared table, and how they are turned.
struct SeatAnchor {
    int seat = -1;
    SeatSide side = SeatSide::BOTTOM;
    Rect zone; ///< the free band along that side of the board
    Rect bounds; ///< the whole visible area
    Vec2 focus{0}; ///< the seat's yard: its controls stand as near to it as they can
    float facing = 0; ///< rotation in radians; 0 is upright

    /// Returns the rotation at which a player on that side can read the controls.
    static float facing_for(SeatSide side);
    bool runs_horizontally() const { return side == SeatSide::TOP || side == SeatSide::BOTTOM; }
    /// Returns the direction towards the edge of the screen.
    Vec2 outward() const;
    bool is_quarter_turned() const;
    /// True for a band to the left or right of the board whose controls are read from below.
    bool is_column() const { return !runs_horizontally() && !is_quarter_turned(); }
    /// Returns the upright area that a control of this size takes when it is rotated.
    Vec2 footprint(Vec2 local_size) const;
    /// Returns the available room in the rotated control's own directions.
    Vec2 local_limits() const;
    /// Returns the same band for a control at this distance from the yard. The control stands between the yard and the
    /// nearer end of the band if there is room, else on the yard's other side, but never beyond the band.
    SeatAnchor away_from_yard(float distance) const;
    /// Returns the middle of a control of this size. `band_align` is 0 next to the board and 1 at the edge of the
    /// screen.
    Vec2 center_for(Vec2 local_size, float band_align = 0.5f) const;
};

/// A control that chooses its size and place when SeatAnchorLayer places it.
class SeatFollower {
public:
    /// Called before the control is placed, so that it can choose its size.
    virtual void apply_seat_anchor(const SeatAnchor& anchor) = 0;
    /// Returns how far the control stands from the board, see SeatAnchor::center_for.
    virtual float seat_band_align(float default_align) const { return default_align; }
    /// Returns how far along the band the control stands from the seat's yard.
    virtual float distance_from_yard(const SeatAnchor&) const { return 0; }

protected:
    /// A distance from the yard that is longer than any band: the control stands at the far end.
    static constexpr float AT_OTHER_END = 1e6f;
    ~SeatFollower() = default;
};
