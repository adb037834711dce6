/*
 * Throws a short burst of 16 sparks in all directions from the parent's position, in the given
 * color.
 */
#include "game/table/board/effects/capture_transform_fx.h"
#include "game/table/board/effects/puff.h"

static constexpr float LIFETIME = 0.32f;
static constexpr int AMOUNT = 16;
static constexpr float QUAD_SIZE = 0.03f;

void CaptureTransformFx::burst(Node3D& parent, Color color, double speed)
{
    const Particles3D::Recipe sparks{.count = AMOUNT,
        .lifetime = LIFETIME,
        .lifetime_randomness = 0.4f,
        .is_local = true,
        .spread = 180,
        .speed = {0.4f, 1.1f},
        .gravity = {0, -0.9f, 0},
        .size = {0.5f * QUAD_SIZE, QUAD_SIZE},
        .colors = {color},
        .own = {.material = soft_dot()}};
    // The puff may be null, so it is checked first; the floor of 0.05 keeps a speed of 0 from
    // freezing the sparks.
    if (Particles3D* puff = start_puff(&parent, parent.global_position(), sparks))
        puff->set_speed(float(std::max(speed, 0.05)));
}
