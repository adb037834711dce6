#pragma once
#include "engine/world/particles3d.h"
#include <span>

/// A soft puff of colour, shown when a pawn or object changes its look.
struct SkinSwapFx {
    /// Returns null if `parent` is not in the tree.
    static Particles3D* play_at(Node* parent, Vec3 place, Color color, float scale = 1);
    static void play_for_bodies(Node* parent, std::span<const Node3D* const> bodies, Color color, float scale = 1);
};
