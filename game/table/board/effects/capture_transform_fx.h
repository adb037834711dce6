#pragma once
#include "engine/world/node3d.h"

/// Sparks that fly off a pawn.
struct CaptureTransformFx {
    /// `speed` is the match's speed factor, which players can raise.
    static void burst(Node3D& parent, Color color, double speed = 1);
};
