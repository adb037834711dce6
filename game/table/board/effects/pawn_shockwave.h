#pragma once
#include "engine/world/node3d.h"
#include "game/table/board/board_tuning.h"

/// How a pawn answers a blow on the board: it crouches, jumps leaning away, lands flat and settles. A little different
/// for each pawn, but the same each time. Distances are in cells.
struct PawnShockwave {
    /// From 1 at the blow down to that of pawns far off.
    static double amplitude_for(double distance, const BoardTuning& tuning);
    static double delay_for(double distance, const BoardTuning& tuning);
    static double duration_for(int pawn_id, const BoardTuning& tuning);
    static double height_for(int pawn_id, double amplitude, const BoardTuning& tuning);
    /// From -1 to 1; another number for each `salt`.
    static double jitter(int pawn_id, int salt = 0);

    /// Moves nothing but `pivot`, which may be stopped at any time and then be `reset`. `away`: from the blow.
    static Tween build(
        Node3D& pivot, int pawn_id, double amplitude, Vec3 away, double delay, const BoardTuning& tuning);
    static void reset(Node3D& pivot);
};
