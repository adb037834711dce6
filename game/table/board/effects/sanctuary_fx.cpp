/*
 * Throws paper confetti in a seat's colours by filling in a particle recipe and handing it to
 * start_puff(), which also decides whether anything is shown.
 */
#include "game/table/board/effects/sanctuary_fx.h"
#include "engine/world/meshes/mesh_builder.h"
#include "game/ludo/rules/player_palette.h"
#include "game/table/board/effects/puff.h"

void throw_confetti(Node* parent, Vec3 place, int seat)
{
    // One sheet mesh is built on first use and shared by later throws.
    static const auto paper = mesh([](MeshBuilder& b) {
        b.surface("paper", std::make_shared<Material>(Look{.shading = Shading::UNSHADED, .faces = Faces::BOTH}));
        b.sheet({0.6f, 1});
    });
    const auto& palette = PlayerPalette::shared();
    // Pieces reach full size in the first 8% of their life and shrink to nothing in the last 15%,
    // so none pops out of view.
    start_puff(parent, place,
        {.count = 110,
            .lifetime = 2,
            .lifetime_randomness = 0.35f,
            .explosiveness = 0.8f,
            .spread = 38,
            .speed = {1, 2.3f},
            .gravity = {0, -1.9f, 0},
            .damping = {0.4f, 1.1f},
            .angle = {0, 360},
            .spin = {-620, 620},
            .size = {0.032f, 0.055f},
            .size_curve = {{0, 0.4f}, {0.08f, 1}, {0.85f, 1}, {1, 0}},
            .colors = {palette.main(seat), palette.light(seat), palette.main(seat).lightened(0.5f), Color(),
                Color::hex("#FFD54A")},
            .own = {.radius = 0.08f, .mesh = paper}});
}
