/*
 * Chooses the colours of a race and builds its bonus icons, wave walls and target pointers. Each
 * mesh function gives mesh() a name and a function that fills a MeshBuilder, where surface, colour
 * and corner count are set before the shapes that use them. Sizes are fractions of a cell, which
 * the board view scales to world size.
 */
#include "game/table/runner/board/runner_shapes.h"
#include "engine/world/meshes/mesh_builder.h"
#include "game/ludo/rules/player_palette.h"
#include "game/ludo/runner_rules/runner_session.h"
#include <glm/gtc/constants.hpp>

Color runner_shapes::color_of(BonusType type)
{
    // Any type other than turbo and shield is white, just as bonus_icon() draws a die for it.
    return type == BONUS_TURBO ? ink::GOLD : type == BONUS_SHIELD ? BONUS_SHIELD_COLOR : ink::WHITE;
}

Color runner_shapes::mine_color(int owner)
{
    // The neutral owner isn't a seat, so it must be caught before the palette is asked.
    return owner == RunnerSession::NEUTRAL ? ink::PINK : PlayerPalette::shared().main(owner);
}

/// An arrow with a shaft, upright.
static void _add_turbo(MeshBuilder& b)
{
    static const std::vector<Vec2> ARROW{
        {0, -0.3f}, {0.24f, 0}, {0.1f, 0}, {0.1f, 0.26f}, {-0.1f, 0.26f}, {-0.1f, 0}, {-0.24f, 0}};
    // The quarter turn brings the outline's negative end to the top, so the tip at -0.3 points up.
    // Starting at 0.07, half the depth of 0.14, centres the arrow on the axis around which the
    // view spins it.
    b.at({0, 0, 0.07f}, {glm::half_pi<float>(), 0, 0}).polygon(ARROW, 0.14f, {}, 0.03f, true);
}

static void _add_die(MeshBuilder& b)
{
    constexpr float EDGE = 0.34f;
    // The pips below use the same matrix, so they stay on the faces of the tilted cube.
    const Mat4 tilted = glm::mat4_cast(glm::angleAxis(0.6f, Vec3(1, 0, 0)) * glm::angleAxis(0.6f, Vec3(0, 0, 1)));
    b.at(tilted).rounded_box(Vec3(EDGE), 0.07f, 2);
    b.color(painted(ink::DARK)).corners(10);
    // Puts one pip in the middle of each of the six faces, 0.17 from the centre and half sunk into
    // it.
    for (const Vec3 side : {Vec3(1, 0, 0), Vec3(0, 1, 0), Vec3(0, 0, 1)})
        for (const float sign : {-1.f, 1.f})
            b.at(glm::translate(tilted, side * (sign * EDGE / 2))).sphere(0.045f);
}

static void _add_shield(MeshBuilder& b)
{
    static const std::vector<Vec2> OUTLINE{{0, -0.28f}, {0.25f, -0.19f}, {0.23f, 0.06f}, {0.12f, 0.22f}, {0, 0.3f},
        {-0.12f, 0.22f}, {-0.23f, 0.06f}, {-0.25f, -0.19f}};
    b.at({0, 0, 0.06f}, {glm::half_pi<float>(), 0, 0}).polygon(OUTLINE, 0.12f, {}, 0.03f, true);
    b.color(painted(ink::WHITE)).corners(14);
    // A flattened knob on both faces, as the icon is seen from behind too when it turns.
    for (const float side : {-1.f, 1.f})
        b.at({0, 0.02f, 0.06f * side}, Vec3(0), {1, 1, 0.5f}).sphere(0.09f);
}

std::shared_ptr<Mesh> runner_shapes::bonus_icon(BonusType type)
{
    return mesh(fmt::format("race bonus {}", int(type)), [=](MeshBuilder& b) {
        b.surface("bonus", marks::toy()).color(painted(color_of(type)));
        type == BONUS_TURBO ? _add_turbo(b) : type == BONUS_SHIELD ? _add_shield(b) : _add_die(b);
    });
}

/// The outline of a breaking wave seen from the side, as (z, y): up its back, over the crest and down its hollow front.
static std::vector<Vec2> _breaker()
{
    constexpr int STEPS = 10;
    std::vector<Vec2> outline;
    for (int i = 0; i <= STEPS; i++) {
        const float t = float(i) / STEPS;
        // Runs from the foot of the back at (0.4, 0) to the crest at about (-0.28, 0.69).
        outline.push_back({0.4f - 0.68f * t * t, 0.7f * std::sin(1.75f * t)});
    }
    // Starts at 1 because step 0 would nearly repeat the crest. The sine pulls the front back to
    // about z = 0.02 before it ends at about -0.13 on the ground.
    for (int i = 1; i <= STEPS; i++) {
        const float t = float(i) / STEPS;
        outline.push_back({-0.28f + 0.3f * std::sin(2.6f * t), 0.68f * (1 - t)});
    }
    return outline;
}

std::shared_ptr<Mesh> runner_shapes::wave_wall(int seat)
{
    return mesh(fmt::format("race wave {}", seat), [=](MeshBuilder& b) {
        constexpr float WIDTH = 1.1f;
        // Turns the outline into the z-y plane. It is extruded towards −x.
        const Mat4 upright(glm::mat3(Vec3(0, 0, 1), Vec3(1, 0, 0), Vec3(0, 1, 0)));
        b.surface("wave", marks::toy()).color(painted(PlayerPalette::shared().main(seat).lightened(0.2f)));
        // The extrusion runs from x = 0.55 to -0.55, so the wall is centred on its cell.
        b.at(glm::translate(Mat4(1), {WIDTH / 2, 0, 0}) * upright).polygon(_breaker(), WIDTH, {}, 0, true);
        b.color(painted(ink::WHITE)).corners(12);
        // Foam along the crest: centres 0.22 apart in x, with radii of 0.14 and 0.17, overlap into
        // one uneven row.
        for (int i = 0; i < 6; i++)
            b.at({WIDTH * (float(i) / 5 - 0.5f), 0.68f, i % 2 ? -0.26f : -0.18f}).sphere(i % 2 ? 0.17f : 0.14f);
    });
}

std::shared_ptr<Mesh> runner_shapes::pointer(Color color, bool is_round)
{
    return mesh(fmt::format("race pointer {:.2f} {:.2f} {}", color.r, color.g, is_round), [=](MeshBuilder& b) {
        // Four corners make a pyramid and twelve a nearly round cone.
        b.surface("pointer", marks::toy()).color(painted(color)).corners(is_round ? 12 : 4).cone(0, 0.28f, 0.42f);
    });
}
