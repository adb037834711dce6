#pragma once
#include "engine/world/node3d.h"
#include "game/table/board/board_tuning.h"

/// Animates a pawn's reaction to a blow on the board: it crouches, jumps leaning away, lands flat and settles. The
/// reaction differs a little between pawns, but a pawn always reacts the same way. Distances are in cells.
struct PawnShockwave {
    /// Returns 1 at the blow, falling to `shockwave_far_amplitude` far away.
    static double amplitude_for(double distance, const BoardTuning& tuning);
    static double delay_for(double distance, const BoardTuning& tuning);
    static double duration_for(int pawn_id, const BoardTuning& tuning);
    static double height_for(int pawn_id, double amplitude, const BoardTuning& tuning);
    /// Returns a number from -1 to 1 that depends only on the pawn and on `salt`.
    static double jitter(int pawn_id, int salt = 0);

    /// Only changes `pivot`. The tween may be stopped at any time; call `reset` after that. `away` points away from the
    /// blow.
    static Tween build(
        Node3D& pivot, int pawn_id, double amplitude, Vec3 away, double delay, const BoardTuning& tuning);
    static void reset(Node3D& pivot);
};
