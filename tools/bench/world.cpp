/*
 * Times single frames of the toy board scene at each quality tier. Every measurement builds its
 * own tree and scene, then moves one pawn and the camera before each draw, so that no two frames
 * in a row are quite alike.
 */
#include "engine/gpu/device.h"
#include "engine/scene/tree.h"
#include "tools/bench/bench.h"
#include "tools/bench/world_toy.h"

/// Returns the frames per second at 1280 × 720 while a pawn hops and the camera drifts, as in a match.
static double _frames_per_second(WorldToy::Tier tier)
{
    if (!gpu::start_off_screen())
        return NAN;
    Tree tree;
    WorldToy toy(tree.root(), {1280, 720}, tier);
    // The drift is added to this first position, so the camera stays within 0.05 of it however
    // many frames are run.
    const Vec3 eye = toy.camera.position();
    float time = 0;
    // Turns nanoseconds per frame into frames per second: 2e7 ns, or 20 ms, gives 50.
    return 1e9 / nanoseconds_of([&] {
        time += 1 / 60.f;
        toy.pawns[0]->set_position({-0.8f + 0.2f * std::sin(time), 0.033f + 0.1f * std::abs(std::sin(time * 6)), 0.2f});
        toy.camera.set_position(eye + Vec3(0.05f * std::sin(time), 0, 0));
        toy.view.draw();
        gpu::wait();
    });
}

MEASURE(world_fps_low, "frames a second of the board scene, drawn by software, low tier")
{
    return _frames_per_second(WorldToy::LOW);
}
MEASURE(world_fps_medium, "frames a second of the board scene, drawn by software, medium tier")
{
    return _frames_per_second(WorldToy::MEDIUM);
}
MEASURE(world_fps_high, "frames a second of the board scene, drawn by software, high tier")
{
    return _frames_per_second(WorldToy::HIGH);
}
