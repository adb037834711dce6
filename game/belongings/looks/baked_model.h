#pragma once
#include "engine/world/meshes/mesh_builder.h"

/// A pawn's body out of a 3D program, made fit by `./tool.sh pawn`: what takes the seat's colour, and what has its own.
struct BakedModel {
    Surface camp, accent;
    /// From `resources/goods/models`; nothing when it can't be read.
    static std::optional<BakedModel> load(std::string_view name);
    static void build(MeshBuilder& b, const Surface& surface);
};
