#pragma once
#include "engine/world/meshes/mesh_builder.h"

/// A pawn's body from a 3D program, converted by `./tool.sh bake_pawn_skins`. `camp` is painted in the seat's colour,
/// `accent` has colours of its own.
struct BakedModel {
    Surface camp, accent;
    /// Reads a model from `resources/goods/models`. Returns nothing if it can't be read.
    static std::optional<BakedModel> load(std::string_view name);
    /// Adds one of the two parts to the mesh.
    static void build(MeshBuilder& b, const Surface& surface);
};
