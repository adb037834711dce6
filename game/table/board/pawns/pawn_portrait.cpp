/*
 * Stages a single pawn for a picture. stand_up replaces the former pawn, swaps a plain pawn's mesh
 * for the finer one and thins its outlines, then measures the pawn and fits the rig to it. Scale
 * and offset belong to the rig, which leaves the mount free for subclasses to turn and scale.
 */
#include "game/table/board/pawns/pawn_portrait.h"
#include "engine/world/camera.h"
#include "engine/world/environment.h"
#include "engine/world/light.h"
#include "game/interface/widgets/kit/part.h"
#include "game/table/board/match_scene.h"
#include "game/table/board/pawns/pawn_figure.h"
#include "game/table/board/pawns/pawn_looks.h"
#include <numbers>

void draw_finely(Node3D& look)
{
    constexpr float OUTLINE_WIDTH = 0.0026f;
    auto shown = look.all<MeshInstance>();
    if (auto* own = dynamic_cast<MeshInstance*>(&look))
        shown.push_back(own);
    for (MeshInstance* part : shown)
        for (int surface = 0; part->mesh() && surface < part->mesh()->surface_count(); surface++) {
            const auto drawn = part->drawn_material(surface);
            if (!drawn || !drawn->next_pass())
                continue;
            // The material may be shared with pawns on the board, so the thinner outline goes to a
            // copy.
            const auto fine = drawn->copy();
            fine->next_pass()->set("outline_width", OUTLINE_WIDTH);
            part->set_surface_material(surface, fine);
        }
}

Camera& light_up(WorldView& stage)
{
    stage.set_transparent(true);
    stage.set_quality({.msaa = 2});
    stage.add<Environment>().set_settings(MatchScene::surroundings());
    auto& sun = stage.add<Sun>();
    sun.set_position({1.2f, 2.2f, 1.8f});
    sun.look_at({});
    sun.set_light({.energy = 1.2f, .shadows = Shadows::OFF});
    return stage.add<Camera>();
}

PawnPortrait::PawnPortrait() : _mount(add_part<Node3D>(make_world(), "Mount")), _rig(_mount.add<Node3D>())
{
    set_pointer_mode(PointerMode::IGNORE);
    Camera& eye = light_up(*world());
    eye.set_position({0, 0.62f, 1.45f});
    eye.look_at({0, 0.36f, 0});
    eye.set_fov(34);
}

void PawnPortrait::stand_up(std::unique_ptr<Node3D> pawn, int seat)
{
    remove();
    pawn->set_transform(Mat4(1));
    pawn->set_rotation({0, std::numbers::pi_v<float>, 0}); // pawns look along −z
    pawn->show();
    if (MeshInstance* look = PawnFigure::find_mesh_instance(*pawn); look && look->mesh()) {
        // Only the seat's plain board mesh is replaced; a skin keeps its own.
        if (look->mesh() == PawnLooks::mesh_of(seat))
            look->set_mesh(PawnLooks::portrait_of(seat));
        draw_finely(*look);
    }
    // Measured after the half turn and in the rig's space, since the offset below is applied
    // there.
    const Bounds bounds = pawn->bounds().moved(pawn->transform());
    _rig.set_transform(Mat4(1));
    _rig.add_child(std::move(pawn));
    const float height = bounds.size().y;
    // A pawn without height stays unscaled, which avoids a division by zero.
    if (height <= 0.0001f)
        return;
    // A pawn 0.2 high is scaled by 3.5. One 0.1 high would need 7, but gets 4.2 and ends up 0.42
    // high.
    const float scale = std::min(TARGET_HEIGHT / height, MOST_SCALE);
    _rig.set_scale(scale);
    // The bounds are unscaled, so they are multiplied by the scale to bring the lowest point to
    // the ground.
    _rig.set_position({-bounds.center().x * scale, -bounds.from.y * scale, -bounds.center().z * scale});
}

void PawnPortrait::remove()
{
    _rig.free_children();
}
