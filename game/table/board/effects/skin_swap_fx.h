#pragma once
#include "engine/world/particles3d.h"
#include <span>

/// A soft puff of colour: something has changed its looks.
struct SkinSwapFx {
    /// Nothing where `parent` is not in the tree.
    static Particles3D* play_at(Node* parent, Vec3 place, Color color, float scale = 1);
    static void play_for_bodies(Node* parent, std::span<const Node3D* const> bodies, Color color, float scale = 1);
};
