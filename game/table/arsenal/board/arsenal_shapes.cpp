/*
 * Builds the meshes of gift boxes, devices and pawn marks from simple shapes. The mesh functions
 * pass a name and a building function to `mesh`, which shares the result under that name, so a
 * name has to contain every value that changes the shape or colour. Inside a building function the
 * order of calls matters: surface, colour, `at` and `corners` hold for the shapes that follow
 * until they are set again. Overlapping flat layers are stacked at slightly different heights so
 * that they don't flicker.
 */
#include "game/table/arsenal/board/arsenal_shapes.h"
#include "engine/world/meshes/mesh_builder.h"
#include "game/ludo/rules/player_palette.h"
#include <glm/gtc/constants.hpp>

using namespace arsenal_shapes;

static constexpr float TURN = glm::two_pi<float>();
static const Color GAUGE_ON;
static const Color PAD_INK{0.045f, 0.06f, 0.17f};
static const Color COIL_COLOR{0.86f, 0.88f, 0.96f};
static const Color PORTAL_DEEP{0.2f, 0.07f, 0.42f};

// Only the four kinds listed here have a colour; any other item, also one from a push event, gives
// the default Color.
Color arsenal_shapes::kind_color(ItemId kind)
{
    switch (kind) {
    case ItemId::RESSORT:
        return RESSORT_COLOR;
    case ItemId::TREMPLIN:
        return TREMPLIN_COLOR;
    case ItemId::GLACE:
        return ICE_COLOR;
    case ItemId::PORTAILS:
        return PORTAL_COLOR;
    default:
        return {};
    }
}

/// A stronger shade for brightly lit surfaces, where the colour itself would look pale.
static Color _deep(Color color)
{
    // Squaring leaves a full channel at 1 and lowers weaker ones, so the colour gets more
    // saturated. For RESSORT_COLOR, green 0.443 squares to 0.196 and ends at about 0.295, while
    // red stays 1.
    return painted(color.mixed(color * color, 0.6f));
}

/// Draws the segments as arcs around the centre, clockwise from the top.
static void _add_gauge(MeshBuilder& b, Gauge gauge, float inner, float outer, Color on)
{
    // Segments are 0.1 radians apart, with half of that cut from each end, while a single segment
    // closes to a full ring. With 4 segments a step is 1.571, so the first arc runs from -1.521 to
    // -0.05.
    const float gap = gauge.segments > 1 ? 0.1f : 0;
    const float step = TURN / float(gauge.segments);
    for (int i = 0; i < gauge.segments; i++) {
        const float start = step * float(i) - TURN / 4;
        b.color(i < gauge.lit ? on : GAUGE_OFF).ring(inner, outer, start + gap / 2, start + step - gap / 2);
    }
}

// Boxes ---------------------------------------------------------------------------------------------------------------

/// An upright ribbon around the box, without the faces that nobody sees.
static void _add_band(MeshBuilder& b, float heading)
{
    static const auto outline = rounded_square(1.05f, 0.18f, 2);
    constexpr float HALF = 0.1f;
    b.at(Vec3(0), {0, heading, 0});
    for (std::size_t i = 0; i < outline.size(); i++) {
        const Vec2 from = outline[i];
        const Vec2 to = outline[(i + 1) % outline.size()];
        // The outline surrounds the origin, so the middle of an edge gives its outward direction.
        // The four vertices belong to this edge alone, which keeps each face flat shaded.
        const Vec3 normal = glm::normalize(Vec3(0, from + to));
        const std::uint32_t first = b.vertex({-HALF, from}, normal);
        b.vertex({-HALF, to}, normal);
        b.vertex({HALF, to}, normal);
        b.vertex({HALF, from}, normal);
        b.triangle(first, first + 1, first + 2).triangle(first, first + 2, first + 3);
    }
}

std::shared_ptr<Mesh> arsenal_shapes::gift()
{
    return mesh("gift", [](MeshBuilder& b) {
        constexpr float BOX_ROUND = 0.16f, BOX_OUTLINE_WIDTH = 0.05f;
        b.surface("gift", marks::toy(ink::DARK, BOX_OUTLINE_WIDTH)).color(painted(GIFT_COLOR.lightened(0.08f)));
        b.rounded_box(Vec3(1), BOX_ROUND, 1);
        b.color(painted(RIBBON_COLOR));
        _add_band(b, 0);
        _add_band(b, TURN / 4);
        b.corners(5);
        for (const float side : {-1.f, 1.f})
            b.at({0.2f * side, 0.64f, 0}, {0, 0, side * (TURN / 4 - 0.35f)}, {1, 1, 0.8f}).cone(0.04f, 0.18f, 0.34f);
    });
}

static void _add_box_pad(MeshBuilder& b, Color color)
{
    b.surface("pad", marks::flat()).color(ink::DARK).ring(0.43f, 0.47f);
    b.color(color).disc(0.43f);
}

std::shared_ptr<Mesh> arsenal_shapes::box_pad()
{
    return mesh("box pad", [](MeshBuilder& b) { _add_box_pad(b, PAD_COLOR); });
}

std::shared_ptr<Mesh> arsenal_shapes::spent_box_pad(Gauge gauge)
{
    // Segments and lit count are part of the name, as each combination is a mesh of its own: 44
    // for gauges of 1 to 8 segments.
    return mesh(fmt::format("box pad {} {}", gauge.segments, gauge.lit), [=](MeshBuilder& b) {
        _add_box_pad(b, PAD_SPENT_COLOR);
        b.at({0, 0.02f, 0});
        _add_gauge(b, gauge, 0.2f, 0.38f, RIBBON_COLOR);
    });
}

// Devices -------------------------------------------------------------------------------------------------------------

std::shared_ptr<Mesh> arsenal_shapes::device_pad(int owner, Gauge gauge)
{
    // The seat is in the name because it decides the colour. That colour is read when the mesh is
    // built, so a later change of the palette would not reach a shared mesh.
    return mesh(fmt::format("device pad {} {} {}", owner, gauge.segments, gauge.lit), [=](MeshBuilder& b) {
        b.surface("pad", marks::flat()).color(PAD_INK).disc(0.48f);
        b.at({0, 0.02f, 0}).color(PlayerPalette::shared().main(owner)).ring(0.385f, 0.47f);
        _add_gauge(b, gauge, 0.305f, 0.375f, GAUGE_ON);
    });
}

std::shared_ptr<Mesh> arsenal_shapes::coil()
{
    return mesh("coil", [](MeshBuilder& b) {
        constexpr int RINGS = 3;
        constexpr float HEIGHT = 0.085f;
        b.surface("coil", marks::toy(ink::DARK, 0)).corners(12); // no outline, as the pad behind the coil is dark
        // Each ring bulges from radius 0.13 to 0.2 and back, and starts where the one below ends:
        // at 0, 0.085 and 0.17, which makes the coil 0.255 high.
        for (int i = 0; i < RINGS; i++) {
            const float foot = HEIGHT * float(i);
            b.color(painted(COIL_COLOR)).turned({{0.13f, foot}, {0.2f, foot + HEIGHT / 2}, {0.13f, foot + HEIGHT}});
        }
    });
}

/// An arrow with a shaft that points along +z.
static const std::vector<Vec2> BACK_ARROW{
    {0, 0.2f}, {-0.17f, 0.02f}, {-0.07f, 0.02f}, {-0.07f, -0.18f}, {0.07f, -0.18f}, {0.07f, 0.02f}, {0.17f, 0.02f}};

std::shared_ptr<Mesh> arsenal_shapes::spring_plate()
{
    return mesh("spring plate", [](MeshBuilder& b) {
        b.surface("plate", marks::toy()).color(_deep(RESSORT_COLOR)).corners(16).cylinder(0.29f, 0.07f);
        b.at({0, 0.04f, 0}).color(painted(Color())).polygon(BACK_ARROW);
    });
}

// Width, height and length in cells. The high edge is at the front, −z.
static constexpr Vec3 RAMP{0.5f, 0.24f, 0.6f};

std::shared_ptr<Mesh> arsenal_shapes::ramp()
{
    return mesh("ramp", [](MeshBuilder& b) {
        constexpr float X = RAMP.x / 2, Z = RAMP.z / 2, TOP = RAMP.y, FOOT = 0.03f;
        b.surface("ramp", marks::toy()).color(_deep(TREMPLIN_COLOR));
        // Draws one flat, convex face as a fan around its first corner. The corners must run
        // counter-clockwise seen from outside, or the cross product gives a normal that points
        // inwards. Four corners give the triangles 0 1 2 and 0 2 3.
        const auto side = [&](std::initializer_list<Vec3> corners) {
            const Vec3* c = corners.begin();
            const Vec3 normal = glm::normalize(glm::cross(c[1] - c[0], c[2] - c[0]));
            const std::uint32_t first = b.vertex(c[0], normal);
            for (std::size_t i = 1; i < corners.size(); i++)
                b.vertex(c[i], normal);
            for (std::uint32_t i = 2; i < corners.size(); i++)
                b.triangle(first, first + i - 1, first + i);
        };
        side({{-X, FOOT, Z}, {X, FOOT, Z}, {X, TOP, -Z}, {-X, TOP, -Z}});
        // FOOT has to stay above 0: otherwise this face would have no area, and there would be no
        // valid normal to compute.
        side({{-X, 0, Z}, {X, 0, Z}, {X, FOOT, Z}, {-X, FOOT, Z}});
        b.color(_deep(TREMPLIN_COLOR.darkened(0.25f)));
        side({{X, 0, -Z}, {-X, 0, -Z}, {-X, TOP, -Z}, {X, TOP, -Z}});
        side({{X, 0, Z}, {X, 0, -Z}, {X, TOP, -Z}, {X, FOOT, Z}});
        side({{-X, 0, -Z}, {-X, 0, Z}, {-X, FOOT, Z}, {-X, TOP, -Z}});
    });
}

static std::vector<Vec2> _sized(std::vector<Vec2> outline, Vec2 size)
{
    for (Vec2& point : outline)
        point *= size;
    return outline;
}

std::shared_ptr<Mesh> arsenal_shapes::ramp_chevron()
{
    return mesh("ramp chevron", [](MeshBuilder& b) {
        b.surface("chevron", marks::flat());
        marks::add_decal(b, _sized(marks::chevron(), {0.34f, 0.26f}), CHEVRON_COLOR);
    });
}

std::shared_ptr<Mesh> arsenal_shapes::push_chevron()
{
    return mesh("push chevron", [](MeshBuilder& b) {
        b.surface("chevron", marks::flat());
        // Keeps the default colour, as _show_push passes the colour of the item with each arrow.
        // One mesh thus serves all kinds.
        marks::add_decal(b, _sized(marks::chevron(), {0.62f, 0.5f}), {});
    });
}

std::shared_ptr<Mesh> arsenal_shapes::frost()
{
    return mesh("frost",
        [](MeshBuilder& b) { b.surface("frost", marks::flat()).at({0, 0.03f, 0}).color(ICE_DEEP).disc(0.29f); });
}

/// Lies flat on the board.
std::shared_ptr<Mesh> arsenal_shapes::snowflake()
{
    return mesh("snowflake", [](MeshBuilder& b) {
        b.surface("snowflake", marks::flat());
        for (int arm = 0; arm < 6; arm++) {
            const float angle = TURN * float(arm) / 6;
            const Vec3 out(std::sin(angle), 0, std::cos(angle));
            b.at(out * 0.14f, {0, angle, 0}).sheet({0.055f, 0.27f});
            for (const float side : {-1.f, 1.f}) {
                const float branch = angle + side * TURN / 7;
                // The middle of a branch lies 0.05 beyond the point at 0.17 on the arm. That is
                // half the branch's length of 0.1, so it starts on the arm.
                b.at(out * 0.17f + Vec3(std::sin(branch), 0, std::cos(branch)) * 0.05f, {0, branch, 0});
                b.sheet({0.045f, 0.1f});
            }
        }
    });
}

/// Adds a crystal that stands on `foot` and leans away from the centre.
static void _add_crystal(MeshBuilder& b, Vec3 foot, float radius, float height, float lean)
{
    const float around = std::atan2(foot.x, foot.z);
    // The order counts: the crystal is first tipped about x towards +z, then turned to the heading
    // of its foot. The other way round, all crystals would lean towards +z instead of outwards.
    b.at(glm::translate(Mat4(1), foot)
        * glm::mat4_cast(glm::angleAxis(around, UP) * glm::angleAxis(lean, Vec3(1, 0, 0))));
    b.corners(4).turned({{0.85f * radius, 0}, {radius, 0.7f * height}, {0, height}}, 0.1f);
}

std::shared_ptr<Mesh> arsenal_shapes::crystals()
{
    return mesh("ice crystals", [](MeshBuilder& b) {
        b.surface("ice", marks::toy(ICE_DEEP)).color(painted(ICE_COLOR));
        for (int i = 0; i < 6; i++) {
            // Half a step of offset puts the crystals at 30, 90, 150 degrees and so on, between
            // the arms of the snowflake.
            const float angle = TURN * (float(i) + 0.5f) / 6;
            b.color(painted(i % 2 ? ICE_COLOR : ICE_COLOR.mixed(ICE_DEEP, 0.35f)));
            _add_crystal(b, Vec3(std::sin(angle), 0, std::cos(angle)) * 0.25f, 0.07f, i % 2 ? 0.24f : 0.36f, 0.25f);
        }
    });
}

std::shared_ptr<Mesh> arsenal_shapes::portal_well()
{
    return mesh("portal well",
        [](MeshBuilder& b) { b.surface("well", marks::flat()).at({0, 0.03f, 0}).color(PORTAL_DEEP).disc(0.29f); });
}

std::shared_ptr<Mesh> arsenal_shapes::portal_swirl()
{
    return mesh("portal swirl", [](MeshBuilder& b) {
        constexpr int STEPS = 6;
        b.surface("swirl", marks::flat()).color(PORTAL_LIGHT);
        for (int arm = 0; arm < 3; arm++) {
            std::uint32_t before = 0;
            for (int i = 0; i <= STEPS; i++) {
                // An arm sweeps 2.4 radians while its radius grows from 0.05 to 0.22 and its half
                // width from about 0.016 to 0.045. It ends at 0.265, inside the well's radius of
                // 0.29.
                const float share = float(i) / STEPS;
                const float angle = TURN * float(arm) / 3 + 2.4f * share;
                const float radius = std::lerp(0.05f, 0.22f, share);
                const float half = std::lerp(0.35f, 1.f, share) * 0.045f;
                const Vec3 out(std::cos(angle), 0, std::sin(angle));
                const std::uint32_t current = b.vertex(out * (radius - half), UP);
                b.vertex(out * (radius + half), UP);
                if (i)
                    b.triangle(before, current, current + 1).triangle(before, current + 1, before + 1);
                before = current;
            }
        }
        b.at({0, 0.01f, 0}).color({}).corners(12).disc(0.08f);
    });
}

std::shared_ptr<Mesh> arsenal_shapes::link_dot()
{
    return mesh("link dot",
        [](MeshBuilder& b) { b.surface("dot", marks::flat()).corners(6).turned({{0, -1}, {0.9f, 0}, {0, 1}}); });
}

// Around pawns --------------------------------------------------------------------------------------------------------

std::shared_ptr<Mesh> arsenal_shapes::round_arrows()
{
    return mesh("round arrows", [](MeshBuilder& b) {
        constexpr int ARROWS = 3;
        constexpr float STEP = TURN / ARROWS;
        constexpr float MIDDLE = 0.56f;
        // The minus makes growing angles run counter-clockwise seen from above. `ring` counts the
        // other way, so the calls below negate the angles and put the neck first.
        const auto at = [](float angle, float radius) { return Vec2(std::cos(angle), -std::sin(angle)) * radius; };
        b.surface("arrows", marks::flat());
        for (int i = 0; i < ARROWS; i++) {
            const float start = STEP * float(i);
            const float neck = start + 0.62f * STEP;
            // For the first arrow, the neck is at 1.30 radians and the tip at 1.80, which leaves a
            // gap before the next arrow at 2.09. The head begins 0.04 before the neck to cover the
            // joint.
            const std::vector<Vec2> head{
                at(neck + 0.24f * STEP, MIDDLE), at(neck - 0.04f, MIDDLE + 0.17f), at(neck - 0.04f, MIDDLE - 0.17f)};
            b.at(Vec3(0)).color(ink::DARK).ring(MIDDLE - 0.1f, MIDDLE + 0.1f, -neck, 0.04f - start);
            b.at({0, 0.015f, 0}).color(REVERSE_COLOR).ring(MIDDLE - 0.065f, MIDDLE + 0.065f, -neck, -start);
            marks::add_decal(b, head, REVERSE_COLOR, glm::translate(Mat4(1), {0, 0.02f, 0}));
        }
    });
}

std::shared_ptr<Mesh> arsenal_shapes::frost_ring()
{
    return mesh("frost ring", [](MeshBuilder& b) {
        b.surface("frost", marks::toy(ICE_DEEP));
        constexpr int CRYSTALS = 5;
        // The ring must come before the crystals, because _add_crystal changes the transform and
        // the corner count.
        b.color(painted(ICE_COLOR)).corners(16).ring(0.36f, 0.54f);
        for (int i = 0; i < CRYSTALS; i++) {
            const float angle = TURN * float(i) / CRYSTALS + 0.25f;
            b.color(painted(i % 2 ? ICE_COLOR : ICE_COLOR.lightened(0.4f)));
            _add_crystal(b, Vec3(std::sin(angle), 0, std::cos(angle)) * 0.43f, 0.09f, i % 2 ? 0.3f : 0.42f, 0.3f);
        }
    });
}

std::shared_ptr<Mesh> arsenal_shapes::floating_snowflake()
{
    return mesh("floating snowflake", [](MeshBuilder& b) {
        b.surface("snowflake", marks::toy(ICE_DEEP, 0.035f)).color(painted(Color()));
        // Three bars through the centre make six arms, and the second plane, a quarter turn away,
        // keeps the flake visible from the side.
        for (const float plane : {0.f, TURN / 4})
            for (int bar = 0; bar < 3; bar++)
                b.at(Vec3(0), {0, plane, TURN * float(bar) / 6}).corners(3).turned({{0.045f, -0.21f}, {0.045f, 0.21f}});
    });
}
