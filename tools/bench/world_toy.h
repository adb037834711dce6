#pragma once
#include "engine/world/camera.h"
#include "engine/world/mesh_instance.h"
#include "engine/world/world_view.h"

/// A scene like the board: some sixty cells, four yards, sixteen pawns and two dice on a table. Drawn by `ludo-bench`.
struct WorldToy {
    enum Tier { LOW, MEDIUM, HIGH };
    WorldToy(Node& parent, Vec2 size, Tier tier);

    WorldView& view;
    Camera& camera;
    std::vector<MeshInstance*> pawns;
};
