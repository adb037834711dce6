/*
 * Plays a burst of dust and stars at a given place, from two fixed recipes started together at the
 * same speed. The dust spreads low, slows down and fades out, while the stars fly faster, fall
 * under stronger gravity and shrink to nothing.
 */
#include "game/table/board/effects/impact_fx.h"
#include "engine/world/meshes/mesh_builder.h"
#include "game/interface/widgets/kit/seat_sign.h"
#include "game/table/board/effects/puff.h"

static const Color DUST = Color::hex("#FFF3D8");

static Particles3D::Recipe _dust()
{
    return {.count = 22,
        .lifetime = 0.65f,
        .lifetime_randomness = 0.4f,
        .spread = 88,
        .speed = {0.35f, 0.9f},
        .gravity = {0, -0.4f, 0},
        .damping = {1.2f, 2},
        .size = {0.05f, 0.1f},
        .size_curve = {{0, 0.35f}, {0.3f, 1}, {1, 1.25f}},
        .color_ramp = {{0, DUST.with_alpha(0.95f)}, {0.35f, DUST.with_alpha(0.7f)}, {1, DUST.with_alpha(0)}},
        .own = {.box = {0.1f, 0.01f, 0.1f}, .material = soft_dot()}};
}

static Particles3D::Recipe _stars()
{
    // The star's mesh is built for the first impact and shared by all later ones.
    static const auto star = mesh([](MeshBuilder& b) {
        b.surface("star", std::make_shared<Material>(Look{.shading = Shading::UNSHADED, .faces = Faces::BOTH}));
        b.polygon(star_outline(5, 0.5f));
    });
    return {.count = 12,
        .lifetime = 0.7f,
        .lifetime_randomness = 0.3f,
        .spread = 70,
        .speed = {0.9f, 1.7f},
        .gravity = {0, -3.4f, 0},
        .angle = {0, 360},
        .spin = {-500, 500},
        .size = {0.018f, 0.032f},
        .size_curve = {{0, 0.3f}, {0.15f, 1}, {0.7f, 1}, {1, 0}},
        .colors = {Color::hex("#FFD54A"), Color::hex("#FFF4C2"), Color::hex("#FF9F43")},
        .own = {.mesh = star}};
}

void show_impact(Node* parent, Vec3 place, double speed)
{
    // Each recipe is copied out of the list so that it can be moved on; the rise of 0.03 starts
    // the puff just above the given place.
    for (auto recipe : {_dust(), _stars()})
        if (Particles3D* puff = start_puff(parent, place + UP * 0.03f, std::move(recipe)))
            puff->set_speed(float(speed));
}
