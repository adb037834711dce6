#pragma once
#include "game/table/board/board_tuning.h"
#include "game/table/board/hand/drag_destination.h"

/// Chooses the landing for a dragged pawn, and pulls the pawn towards it. Distances are in cells, along the board.
struct LandingAim {
    /// How far landings reach if the player has set the magnet to STRONG. At MAXIMAL there is no limit.
    static constexpr float STRONG_SNAP_RADIUS_CELLS = 2;
    /// The share of the pull that already acts at the edge of the radius.
    static constexpr float MAGNET_ENTRY_SHARE = 0.75f;

    LandingAim(const BoardTuning& tuning, int magnet_level);

    float snap_radius; ///< within this, the pawn is clearly over the landing
    float reach; ///< within this, the landing still counts
    float hysteresis; ///< how much nearer another landing must be to replace the current one
    float strength;

    /// Returns the landing for a pawn that was taken from `origin` and is held over `point`, or -1 for none. `aimed` is
    /// the landing that was chosen before.
    int pick(const DragDestinations& landings, Vec3 point, Vec3 origin, int aimed) const;
    /// Returns where a pawn that is held over `point` appears once it is pulled towards the landing.
    Vec3 pulled(Vec3 point, Vec3 landing) const;
};

/// Finds the landing under the pointer. `point_at` returns the pointer's position on the board at a given height.
struct LandingTap {
    static constexpr float TAP_SNAP_RADIUS_CELLS = 0.75f;
    /// The radius of the mark on an occupied landing.
    static constexpr float RING_RADIUS_CELLS = 0.7f;

    /// `hit` is the cell of the pawn under the pointer, if any. Beside the track, the nearest landing within reach
    /// counts; on the track, only the landing's own cell and the ring around it. Returns -1 for none.
    static int pick(const DragDestinations& landings, std::optional<Cell> hit,
        const std::function<std::optional<Vec3>(float height)>& point_at);
};

/// Returns the distance along the board, in cells.
float cells_between(Vec3 from, Vec3 to);
