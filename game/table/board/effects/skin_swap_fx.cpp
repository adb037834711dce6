/*
 * Plays a small burst of soft dots in a given colour, either at one place or at each of several
 * bodies. Both ways end in start_puff(), which owns the rules for when nothing is shown.
 */
#include "game/table/board/effects/skin_swap_fx.h"
#include "game/table/board/effects/puff.h"

static constexpr float LIFETIME = 0.55f;
static constexpr int AMOUNT = 24;
static constexpr float SIZE = 0.05f;

Particles3D* SkinSwapFx::play_at(Node* parent, Vec3 place, Color color, float scale)
{
    // Speed, dot size and radius grow with `scale`, while gravity and lifetime do not. At scale 1
    // the dots measure 0.03 to 0.06.
    Particles3D* puff = start_puff(parent, place,
        {.count = AMOUNT,
            .lifetime = LIFETIME,
            .explosiveness = 0.9f,
            .spread = 70,
            .speed = {0.35f * scale, 0.8f * scale},
            .gravity = {0, -0.6f, 0},
            .damping = {0.6f, 1.2f},
            .size = {0.6f * SIZE * scale, 1.2f * SIZE * scale},
            .size_curve = {{0, 0.4f}, {0.25f, 1}, {1, 0}},
            .color_ramp = {{0, color.lightened(0.35f)}, {1, color.with_alpha(0)}},
            .own = {.radius = 0.06f * scale, .material = soft_dot()}});
    // The result is also null when the player wants reduced motion.
    if (puff)
        puff->set_name("SkinSwapPuff");
    return puff;
}

void SkinSwapFx::play_for_bodies(Node* parent, std::span<const Node3D* const> bodies, Color color, float scale)
{
    // Null entries and bodies outside the tree are skipped, since the latter have no place in the
    // world.
    for (const Node3D* body : bodies)
        if (body && body->is_in_tree())
            play_at(parent, body->global_position() + UP * (0.08f * scale), color, scale);
}
