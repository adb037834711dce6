#pragma once
#include "engine/world/camera.h"
#include "engine/world/mesh_instance.h"
#include "engine/world/world_view.h"

/// A board-like toy on a table: some sixty cells, four yards, sixteen pawns, two dice. What `ludo-bench` draws.
struct WorldToy {
    enum Tier { LOW, MEDIUM, HIGH };
    WorldToy(Node& parent, Vec2 size, Tier tier);

    WorldView& view;
    Camera& camera;
    std::vector<MeshInstance*> pawns;
};
