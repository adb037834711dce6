/*
 * Shows a fan of triangles that turns at a constant speed while it fades in, stays and fades out.
 * The elapsed time controls all of it: starting sets it to 0 and turns processing on, and -1 means
 * idle, so that drawing adds nothing.
 */
#include "game/interface/widgets/effects/sun_rays.h"
#include "engine/base/random.h"
#include "engine/ui/draw/canvas.h"
#include "game/interface/widgets/motion/motion.h"
#include <numbers>

static constexpr int RAY_COUNT = 14;
static constexpr float SPIN_DPS = 14;

bool SunRays::play(Color tint, float radius, double seconds)
{
    stop();
    if (!is_in_tree() || Motion::reduced() || seconds <= 0)
        return false;
    _tint = tint;
    _radius = radius;
    // In less than 0.95 s the two fades would overlap and the rays would never reach full opacity.
    _seconds = std::max(seconds, FADE_IN + FADE_OUT);
    _elapsed = 0;
    set_opacity(0); // this frame may be drawn before the rays are next processed
    set_rotation(float(chance().unit() * 2 * std::numbers::pi));
    set_process(true);
    return true;
}

void SunRays::stop()
{
    _elapsed = -1;
    set_process(false);
    queue_redraw();
}

// The rays are drawn only once, since rotating and fading a control doesn't redraw it.
void SunRays::process(double seconds)
{
    _elapsed += seconds;
    if (_elapsed >= _seconds)
        return stop();
    set_rotation(rotation() + float(seconds) * SPIN_DPS * float(std::numbers::pi / 180));
    // The lower of two ramps wins: of 3.5 s, both 0.175 s and 3.2 s give 0.5.
    set_opacity(float(std::clamp(std::min(_elapsed / FADE_IN, (_seconds - _elapsed) / FADE_OUT), 0.0, 1.0)));
}

void SunRays::draw(Canvas& canvas)
{
    if (!is_playing())
        return;
    const Vec2 center = size() * 0.5f;
    std::vector<CanvasVertex> vertices{{center, {}, _tint}};
    std::vector<std::uint16_t> indices;
    for (int edge = 0; edge < 2 * RAY_COUNT; edge++) {
        // The 28 edges are shifted by half a step, which centres the first ray on the angle 0.
        // Each odd edge closes a ray with the edge before it; the gap that follows stays empty.
        const float angle = (float(edge) - 0.5f) * float(std::numbers::pi) / RAY_COUNT;
        vertices.push_back({center + _radius * Vec2(std::cos(angle), std::sin(angle)), {}, _tint.with_alpha(0)});
        if (edge % 2)
            indices.insert(indices.end(), {0, std::uint16_t(edge), std::uint16_t(edge + 1)});
    }
    canvas.triangles(vertices, indices);
}
