/*
 * Moves the copied pawn with two tweens on its mount: land() squashes it, starts the emote and
 * turns it, then hands over to _hop(). settle() kills both tweens and resets the mount; the other
 * public methods go through it, so that an old movement doesn't disturb a new one. Without a pawn,
 * land() does no more than settle.
 */
#include "game/table/victory/victory_pawn.h"
#include "engine/scene/tree.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/table/victory/victory_emotes.h"
#include <glm/trigonometric.hpp>

VictoryPawn::VictoryPawn()
{
    // The picture is ROOM times as large as the pawn's place, so the tangent of half the angle
    // grows by the same factor and the pawn keeps its size. An angle of 30 degrees becomes about
    // 56.4, not 60.
    Camera& eye = *world()->camera();
    eye.set_fov(2 * glm::degrees(std::atan(ROOM * std::tan(glm::radians(eye.lens().fov) / 2))));
}

bool VictoryPawn::show_clone(const Node3D* source, int seat)
{
    clear();
    if (!source)
        return false;
    _seat = seat;
    stand_up(source->duplicate(), seat);
    return true;
}

void VictoryPawn::land()
{
    settle();
    if (!has_pawn() || Motion::reduced())
        return;
    _moving = tween(mount())
                  .scale(LAND_SQUASH)
                  .over(0.3 * LAND_SECONDS)
                  .curve(SINE_OUT)
                  .then()
                  .scale(1)
                  .over(0.7 * LAND_SECONDS)
                  .curve(ELASTIC_OUT)
                  .call([this] {
                      if (auto* emotes = find_service<VictoryEmotes>())
                          emotes->play_victory_emote(_seat, rig());
                  })
                  .pause(TURN_DELAY)
                  .heading(glm::radians(TURN_DEGREES))
                  .over(TURN_SECONDS)
                  .curve(CUBIC_IN_OUT)
                  .call([this] { _hop(); });
}

/// The hops end after a while, when nobody is likely to be watching any more.
void VictoryPawn::_hop()
{
    constexpr int HOPS = 10;
    constexpr Vec3 CROUCHED{1.12f, 0.84f, 1.12f}, STRETCHED{0.95f, 1.07f, 0.95f};
    // A round takes 3.38 seconds, so ten take about 34. It ends at height 0 and scale 1, so that
    // the next one starts without a jump.
    _hopping = tween(mount())
                   .pause(2.4)
                   .scale(CROUCHED)
                   .over(0.14)
                   .curve(SINE_OUT)
                   .then()
                   .scale(STRETCHED)
                   .height(0.07f)
                   .over(0.2)
                   .curve(SINE_OUT)
                   .then()
                   .height(0)
                   .over(0.17)
                   .curve(SINE_IN)
                   .then()
                   .scale(CROUCHED)
                   .over(0.07)
                   .curve(SINE_OUT)
                   .then()
                   .scale(1)
                   .over(0.4)
                   .curve(ELASTIC_OUT)
                   .loops(HOPS);
}

void VictoryPawn::settle()
{
    _moving.kill();
    _hopping.kill();
    // A tween killed halfway would otherwise leave the pawn squashed, turned or in the air.
    mount().set_transform(Mat4(1));
}

void VictoryPawn::clear()
{
    settle();
    remove();
}
