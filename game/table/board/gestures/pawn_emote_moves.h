#pragma once
#include "engine/world/node3d.h"

/// The moves with which a pawn shows what its player feels. Each only changes the pawn's visual pivot, begins and ends
/// at rest, and may be stopped at any time; `reset` then makes the pawn stand again.
struct PawnEmoteMoves {
    static constexpr double STAGGER_SECONDS = 0.07;
    static constexpr double REDUCED_DURATION = 0.4;

    /// True for "dance", "tease", "shrug", "shush", "bow" and "spin".
    static bool is_known_move(std::string_view move);
    static double duration_of(std::string_view move);

    struct Stage {
        int index = 0; ///< among the pawns of its seat, which begin one after the other
        Vec3 toward{0}; ///< vector from the pawn to the middle of the board
        float room = 1; ///< how far the pawn can lean without touching another; 1 is no limit
        bool is_reduced = false; ///< the pawn only grows for a moment
    };
    /// An unknown move is replaced by "dance".
    static Tween build(Node3D& pivot, std::string_view move, const Stage& stage);
    static void reset(Node3D& pivot) { pivot.set_transform(Mat4(1)); }

    /// Returns the rotation that tips an object's top towards `direction`.
    static Vec3 lean(Vec3 direction, float angle) { return {angle * direction.z, 0, -angle * direction.x}; }

    /// Pops up an emoji or picture over a position in the world for `duration` seconds. Returns null if `picture` is
    /// empty.
    static Node3D* spawn_prop(Node& host, const std::string& picture, Vec3 place, double duration);
};
