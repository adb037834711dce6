/*
 * Builds a board scene from generated meshes, with lights and view quality that depend on the
 * tier. The constructor sets up view, light and camera first, then adds table, board, pawns and
 * dice, whose shapes come from the build functions. Seat numbers tie the parts together: the same
 * index picks a yard's corner, its colour and its four pawns. Heights are matched by hand between
 * the board and what stands on it, so a change to one layer has to be carried over to those above.
 */
#include "tools/bench/world_toy.h"
#include "engine/world/environment.h"
#include "engine/world/light.h"
#include "engine/world/meshes/mesh_builder.h"

static constexpr float CELL = 0.2f;
// Indexed by seat. Seat 0 has the yard at negative x and z, 1 at positive x and negative z, 2 at
// positive x and z, 3 at negative x and positive z.
static const Color SEATS[] = {
    Color::hex("#e5383b"), Color::hex("#2a9d4f"), Color::hex("#f4b400"), Color::hex("#2f6fed")};
static const Color CREAM = Color::hex("#f6ead2");

// 0.184 wide, which leaves a gap of 0.016 between neighbours in cells of 0.2.
static const std::vector<Vec2> SQUARE{{-0.092f, -0.092f}, {0.092f, -0.092f}, {0.092f, 0.092f}, {-0.092f, 0.092f}};

static void _build_board(MeshBuilder& b)
{
    b.color(Color::hex("#8a5a34")).at({0, -0.05f, 0}).rounded_box({3.3f, 0.1f, 3.3f}, 0.04f);
    b.color(Color::hex("#e9d3a9")).at({0, 0.005f, 0}).rounded_box({3.08f, 0.03f, 3.08f}, 0.012f, 1);
    const auto cell = [&](int x, int z, Color color) {
        b.color(color).at({float(x) * CELL, 0.033f, float(z) * CELL}).polygon(SQUARE, 0.02f, {}, 0.006f);
    };
    for (int x = -7; x <= 7; x++)
        for (int z = -1; z <= 1; z++) {
            // Leaves the middle 3 × 3 cells free for the wedges, and keeps the two arms from
            // covering each other there.
            if (std::abs(x) <= 1)
                continue;
            // The outermost cell, at 7, stays cream: the coloured lane covers 2 to 6 on each arm.
            const bool is_lane = z == 0 && std::abs(x) < 7;
            cell(x, z, is_lane ? SEATS[x < 0 ? 0 : 2] : CREAM);
            // The same cell with x and z swapped, which makes the other arm of the cross.
            cell(z, x, is_lane ? SEATS[x < 0 ? 1 : 3] : CREAM);
        }
    for (int seat = 0; seat < 4; seat++) {
        // The arms reach 0.3 from the axis. A yard of 1.16 around 0.9 begins at 0.32, and so stays
        // clear of them.
        const Vec3 middle(seat == 0 || seat == 3 ? -0.9f : 0.9f, 0.03f, seat < 2 ? -0.9f : 0.9f);
        b.color(SEATS[seat]).at(middle).rounded_box({1.16f, 0.05f, 1.16f}, 0.02f);
        b.color(CREAM).at(middle + Vec3(0, 0.02f, 0)).rounded_box({0.8f, 0.05f, 0.8f}, 0.02f);
        // The cream box ends at a height of 0.03 + 0.02 + 0.025 = 0.075. The rings lie at 0.077,
        // just above it, and the pawns are placed at the same height.
        for (const Vec2 slot : {Vec2(-1, -1), Vec2(1, -1), Vec2(1, 1), Vec2(-1, 1)})
            b.color(SEATS[seat]).at(middle + Vec3(slot.x * 0.18f, 0.047f, slot.y * 0.18f)).ring(0.085f, 0.11f);
    }
    for (int seat = 0; seat < 4; seat++) {
        const float turn = float(seat) * 1.5707963f;
        // Reaches 0.3 from the centre, so four quarter turns of it fill the 0.6 × 0.6 that the
        // cells left free.
        const std::vector<Vec2> wedge{{0, 0}, {0.3f, -0.3f}, {0.3f, 0.3f}};
        b.color(SEATS[(5 - seat) % 4]).at({0, 0.034f, 0}, {0, turn, 0}).polygon(wedge, 0.03f, {}, 0.008f);
    }
}

// Sets no colour, as the constructor tints each pawn for its seat. The outline starts at height 0,
// so a pawn's position is the point it stands on.
static void _build_pawn(MeshBuilder& b)
{
    b.turned({{0, 0}, {0.075f, 0}, {0.08f, 0.012f}, {0.074f, 0.03f}, {0.05f, 0.05f}, {0.034f, 0.09f}, {0.028f, 0.125f},
        {0.046f, 0.132f}, {0.046f, 0.14f}, {0.026f, 0.146f}});
    // The head's lowest point is at 0.178 - 0.044 = 0.134, below the neck's end at 0.146, so no
    // gap shows between them.
    b.at({0, 0.178f, 0}).sphere(0.044f);
}

static void _build_die(MeshBuilder& b)
{
    b.color(Color::hex("#fffdf6")).rounded_box(Vec3(0.17f), 0.03f, 2);
    b.color(Color::hex("#33272a"));
    // Without a turn a disc faces up. The faces lie 0.085 from the centre and the pips 0.0855, or
    // the two surfaces would flicker through each other.
    const auto pip = [&](Vec3 at, Vec3 turn) { b.corners(12).at(at, turn).disc(0.016f).corners(0); };
    for (const float x : {-0.045f, 0.045f})
        for (const float z : {-0.045f, 0.f, 0.045f})
            pip({x, 0.0855f, z}, Vec3(0));
    for (const float x : {-0.045f, 0.f, 0.045f})
        pip({x, x, 0.0855f}, {1.5707963f, 0, 0});
    pip({0.0855f, 0, 0}, {0, 0, -1.5707963f});
}

// LOW has neither shadows nor the lamp, but a stronger sun and ambient light than the other tiers.
// Sky, sky light and glow are for HIGH alone.
static void _set_light(WorldView& view, WorldToy::Tier tier)
{
    const bool is_high = tier == WorldToy::HIGH;
    view.add<Environment>().set_settings({.has_sky = is_high,
        .has_sky_light = is_high,
        .ambient_energy = tier == WorldToy::LOW ? 1.15f : 0.6f,
        .exposure = 0.62f,
        .has_glow = is_high});
    auto& sun = view.add<Sun>();
    sun.set_position({-2.6f, 4, 1.2f});
    sun.look_at({0, 0, 0});
    sun.set_light({.color = Color::hex("#fff0d8"),
        .energy = tier == WorldToy::LOW ? 1.8f : 1.15f,
        .shadows = is_high             ? Shadows::FOUR_SPLITS
            : tier == WorldToy::MEDIUM ? Shadows::ONE_MAP
                                       : Shadows::OFF});
    if (tier == WorldToy::LOW)
        return;
    auto& lamp = view.add<PointLight>();
    lamp.set_position({2.5f, 2, 1});
    lamp.set_light({.color = Color::hex("#ffd9a8"), .energy = 0.4f, .range = 6});
}

static ViewQuality _quality(WorldToy::Tier tier)
{
    if (tier == WorldToy::LOW)
        return {.scale = 0.7f, .msaa = 1, .fxaa = true, .debanding = false};
    if (tier == WorldToy::MEDIUM)
        return {.scale = 0.85f, .msaa = 2, .fxaa = true};
    // HIGH takes the defaults of `ViewQuality`, so changing those changes what this tier measures.
    return {};
}

// `view` must stay declared before `camera` in the struct: members are initialised in that order,
// and the camera is added to the view.
WorldToy::WorldToy(Node& parent, Vec2 size, Tier tier) : view(parent.add<WorldView>()), camera(view.add<Camera>())
{
    view.set_size(size);
    view.set_quality(_quality(tier));
    _set_light(view, tier);
    // Moves the camera back when the view is narrower than 1.25 times its height. 1280 × 720 gives
    // 0.70 and stays at 1, while 720 × 1280 gives 2.22.
    const float distance = std::max(1.f, 1.25f * size.y / size.x);
    camera.set_fov(36);
    camera.set_position(Vec3(0, 4.3f, 3.6f) * distance);
    camera.look_at({0, 0, 0.1f});

    const auto wood = std::make_shared<Material>(Look{.color = Color::hex("#b98554"), .roughness = 0.7f});
    const auto paint = std::make_shared<Material>(Look{.roughness = 0.55f});
    const auto lacquer = std::make_shared<Material>(Look{.roughness = 0.25f});
    auto& table = view.add<MeshInstance>(sheet_mesh({14, 14}), wood);
    table.set_position({0, -0.1f, 0});
    table.set_casts_shadow(false);
    view.add<MeshInstance>(mesh("toy board", _build_board), paint);
    for (int i = 0; i < 16; i++) {
        // Four pawns in a row share a seat, and the two lowest bits of `i` choose the ring. Pawn 9
        // has seat 2, and stands at +0.18 in x and -0.18 in z from the yard's middle.
        const int seat = i / 4;
        const Vec3 yard(seat == 0 || seat == 3 ? -0.9f : 0.9f, 0.077f, seat < 2 ? -0.9f : 0.9f);
        auto& pawn = view.add<MeshInstance>(mesh("toy pawn", _build_pawn), lacquer);
        pawn.set_position(yard + Vec3(i & 1 ? 0.18f : -0.18f, 0, i & 2 ? 0.18f : -0.18f));
        pawn.set_tint(SEATS[seat]);
        pawns.push_back(&pawn);
    }
    // Takes two pawns out of their yards onto the cells (-4, 1) and (1, -4). The benchmark moves
    // pawn 0 around this very place, so the two positions belong together.
    pawns[0]->set_position({-0.8f, 0.033f, 0.2f});
    pawns[9]->set_position({0.2f, 0.033f, -0.8f});
    for (const float side : {-1.f, 1.f}) {
        auto& die = view.add<MeshInstance>(mesh("toy die", _build_die), lacquer);
        die.set_position({side * 0.16f, 0.13f, 0.05f * side});
        die.set_rotation({0, side * 0.5f, 0});
    }
}
