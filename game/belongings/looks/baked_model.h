#pragma once
#include "engine/world/meshes/mesh_builder.h"

/// A pawn's body from a 3D program, converted by `./tool.sh pawn`. `camp` has the seat's colour, `accent` its own ones.
struct BakedModel {
    Surface camp, accent;
    /// Reads a model from `resources/goods/models`. Returns nothing if it can't be read.
    static std::optional<BakedModel> load(std::string_view name);
    static void build(MeshBuilder& b, const Surface& surface);
};
