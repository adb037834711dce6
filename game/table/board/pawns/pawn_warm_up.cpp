/*
 * Sets up a view of 8 by 8 pixels with a light, a camera and a small square in the material of
 * seat 0, and draws it whenever the tree draws.
 */
#include "game/table/board/pawns/pawn_warm_up.h"
#include "engine/scene/tree.h"
#include "engine/world/light.h"
#include "engine/world/mesh_instance.h"
#include "engine/world/meshes/mesh_builder.h"
#include "engine/world/world_view.h"
#include "game/table/board/pawns/pawn_looks.h"
#include <glm/gtc/constants.hpp>

void PawnWarmUp::ready()
{
    auto& view = add<WorldView>();
    view.set_size({8, 8});
    view.add<Sun>();
    view.add<Camera>().set_position({0, 0, 1});
    // A quarter turn about x makes the sheet face the camera on the z axis.
    constexpr Vec3 TO_CAMERA{glm::half_pi<float>(), 0, 0};
    const auto square = mesh([&](MeshBuilder& b) { b.at({}, TO_CAMERA).sheet({0.1f, 0.1f}); });
    view.add<MeshInstance>(square, service<PawnLooks>().material(0));
    tree().drawing.connect(&view, [&view] { view.draw(); });
}
