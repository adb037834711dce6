#pragma once
#include "game/table/board/board_tuning.h"
#include "game/table/board/hand/drag_destination.h"

/// Which landing a carried pawn means, and how it is drawn there. Distances are in cells, along the board.
struct LandingAim {
    /// How far landings reach at the levels STRONG and above.
    static constexpr float STRONG_SNAP_RADIUS_CELLS = 2;
    /// The share of the pull that is felt from the edge on.
    static constexpr float MAGNET_ENTRY_SHARE = 0.75f;

    LandingAim(const BoardTuning& tuning, int magnet_level);

    float snap_radius; ///< where the pawn is clearly meant to be over it
    float reach; ///< where it still counts
    float hysteresis; ///< by how much another landing must be nearer to take over
    float strength;

    /// For a pawn held over `point` that was taken from `origin`; `aimed` is the one it was over before. -1 for none.
    int pick(const DragDestinations& landings, Vec3 point, Vec3 origin, int aimed) const;
    /// Where a pawn that is held over `point` hangs, once it is drawn to a landing.
    Vec3 pulled(Vec3 point, Vec3 landing) const;
};

/// The landing under the pointer. `point_at` tells where on the board the pointer is at a given height.
struct LandingTap {
    static constexpr float TAP_SNAP_RADIUS_CELLS = 0.75f;
    /// Of the mark on a landing where somebody stands.
    static constexpr float RING_RADIUS_CELLS = 0.7f;

    /// `hit`: the cell of the pawn that the pointer is on, if any. Beside the way, the nearest landing within reach
    /// counts; on it, only the cell itself and the ring around it.
    static int pick(const DragDestinations& landings, std::optional<Cell> hit,
        const std::function<std::optional<Vec3>(float height)>& point_at);
};

/// Along the board, in cells.
float cells_between(Vec3 from, Vec3 to);
