/*
 * Builds a small transparent 3D picture and stands a copy of a pawn figure in it. show_clone puts
 * the copy into _rig, which is scaled and shifted to fit; land animates _mount, the parent of
 * _rig, so that squash and turn leave the fitting alone. settle ends a running animation and puts
 * _mount back at rest, and both land and clear begin with it.
 */
#include "game/victory/victory_pawn.h"
#include "engine/scene/tree.h"
#include "engine/world/camera.h"
#include "engine/world/environment.h"
#include "engine/world/light.h"
#include "game/board/match_scene.h"
#include "game/board/pawns/pawn_figure.h"
#include "game/board/pawns/pawn_looks.h"
#include "game/victory/victory_emotes.h"
#include "game/widgets/kit/part.h"
#include "game/widgets/motion/motion.h"
#include <numbers>

VictoryPawn::VictoryPawn() : _mount(add_part<Node3D>(make_world(), "Mount")), _rig(_mount.add<Node3D>())
{
    set_pointer_mode(PointerMode::IGNORE);
    WorldView& stage = *world();
    stage.set_transparent(true);
    stage.set_quality({.samples = 2});
    stage.add<Environment>().set_settings(MatchScene::surroundings());
    auto& eye = stage.add<Camera>();
    eye.set_position({0, 0.62f, 1.45f});
    eye.look_at({0, 0.36f, 0});
    eye.set_fov(34);
    auto& sun = stage.add<Sun>();
    sun.set_position({1.2f, 2.2f, 1.8f});
    sun.look_at({});
    sun.set_light({.energy = 1.2f, .shadows = Shadows::OFF});
}

bool VictoryPawn::show_clone(const Node3D* source, int seat)
{
    clear();
    if (!source)
        return false;
    auto copy = source->duplicate();
    // The source may stand anywhere on a board, so the copy drops that transform before it gets
    // its half turn.
    copy->set_transform(Mat4(1));
    copy->set_rotation({0, std::numbers::pi_v<float>, 0}); // pawns look along −z
    copy->show();
    // Only the seat's own mesh gives way to its portrait; a figure with another mesh keeps that
    // one.
    if (MeshInstance* look = PawnFigure::find_mesh_instance(*copy); look && look->mesh() == PawnLooks::mesh_of(seat))
        look->set_mesh(PawnLooks::portrait_of(seat));
    _seat = seat;
    _normalize(static_cast<Node3D&>(_rig.add_child(std::move(copy))));
    return true;
}

/// It stands in the middle, on the ground.
void VictoryPawn::_normalize(const Node3D& pawn)
{
    _rig.set_transform(Mat4(1));
    // The copy's own transform brings the bounds into the space of _rig, half turn included.
    const Bounds bounds = pawn.bounds().moved(pawn.transform());
    const float height = bounds.size().y;
    // A figure without height would make the division below explode, so _rig stays unscaled.
    if (height <= 0.0001f)
        return;
    const float scale = TARGET_HEIGHT / height;
    _rig.set_scale(scale);
    // The shift counts in units after scaling, hence the factor. A pawn 1.4 high with its feet at
    // 0.2 gets scale 0.5 and y = -0.1, which puts the feet at 0.
    _rig.set_position({-bounds.center().x * scale, -bounds.from.y * scale, -bounds.center().z * scale});
}

void VictoryPawn::land()
{
    settle();
    if (!has_pawn() || Motion::reduced())
        return;
    // The landing takes 0.096 s down and 0.224 s to spring back, 0.32 s together. The emote hangs
    // on the same tween, so a settle or clear before that moment drops it too.
    _moving = tween(_mount)
                  .scale(Vec3(1.22f, 0.74f, 1.22f))
                  .over(0.3 * LAND_SECONDS)
                  .curve(SINE_OUT)
                  .then()
                  .scale(1)
                  .over(0.7 * LAND_SECONDS)
                  .curve(ELASTIC_OUT)
                  .call([this] {
                      if (auto* emotes = find_service<VictoryEmotes>())
                          emotes->play_victory_emote(_seat, _rig);
                  })
                  .pause(TURN_DELAY)
                  .heading(2 * std::numbers::pi_v<float>)
                  .over(TURN_SECONDS)
                  .curve(CUBIC_IN_OUT);
}

void VictoryPawn::settle()
{
    // Killed before the reset, or the tween's next step would move _mount again.
    _moving.kill();
    _mount.set_transform(Mat4(1));
}

void VictoryPawn::clear()
{
    settle();
    _rig.free_children();
}
