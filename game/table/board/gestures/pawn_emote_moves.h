#pragma once
#include "engine/world/node3d.h"

/// The moves by which a pawn tells what its player feels. Each moves nothing but the pawn's visual pivot, from rest to
/// rest, and may be stopped at any time; `reset` then has the pawn stand again.
struct PawnEmoteMoves {
    static constexpr double STAGGER_SECONDS = 0.07;
    static constexpr double REDUCED_DURATION = 0.4;

    /// "dance", "tease", "shrug", "shush", "bow" or "spin".
    static bool is_known_move(std::string_view move);
    static double duration_of(std::string_view move);

    struct Stage {
        int index = 0; ///< among the pawns of its seat, which begin one after the other
        Vec3 toward{0}; ///< the middle of the board, seen from the pawn
        float room = 1; ///< how far it may lean without touching anybody: 1 as far as it likes
        bool is_reduced = false; ///< it only swells for a moment
    };
    /// An unknown move is danced.
    static Tween build(Node3D& pivot, std::string_view move, const Stage& stage);
    static void reset(Node3D& pivot) { pivot.set_transform(Mat4(1)); }

    /// The rotation that tips the top of something towards `direction`.
    static Vec3 lean(Vec3 direction, float angle) { return {angle * direction.z, 0, -angle * direction.x}; }

    /// A picture that pops up over a place of the world for that long: an emoji. Nothing for an empty one.
    static Node3D* spawn_prop(Node& host, const std::string& picture, Vec3 place, double duration);
};
