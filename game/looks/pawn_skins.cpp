/*
 * Models the pawn skins in code. A recipe fills a MeshBuilder with turned profiles and simple
 * solids, first on the surface "camp" and then on "accent"; RECIPES ties it to an id and to the
 * height of its crown. drawn_pawn_skin finds the recipe, runs it and lays the seat's sign on top.
 * The sign goes onto the surface opened last, so a recipe has to end on its accent. Faces, spouts
 * and headlamps look towards -z.
 */
#include "game/looks/pawn_skins.h"
#include "engine/world/meshes/mesh_builder.h"
#include "engine/world/meshes/surface_shader.h"
#include "game/board/pawns/pawn_looks.h"
#include "game/board/pawns/pawn_skin_look.h"
#include "game/widgets/kit/seat_sign.h"
#include <glm/gtc/constants.hpp>
#include <glm/gtc/matrix_transform.hpp>

// Two thirds of each skin, seen from where one plays, are its first surface, in the seat's own colour. Feet stand at
// height 0, within 0.14 by 0.14.

static const Color INK = Color::hex("#1A1638");
static const Color IVORY = Color::hex("#FFF6E3");
static const Color STRAW = Color::hex("#F2D08A");
static const Color BRASS = Color::hex("#E9B23C");
static const Color BRONZE = Color::hex("#A0602A");

namespace {

// One skin: its id, the function that models it, and where its top is. The crown is written by
// hand and has to follow the model when that changes.
struct Recipe {
    std::string_view id;
    void (*build)(MeshBuilder&);
    float crown; ///< how high the seat's sign lies
    // Shifts the sign where the free top is off the middle, as on the tortoise, whose shell stands
    // 0.006 behind it.
    float crown_z = 0;
};

}

/// What is not of the seat's colour: several paints on one material, with the same ink line around.
static std::shared_ptr<Material> _accent(float roughness = 0.45f)
{
    // Made anew at each call, so each skin has a roughness of its own, from 0.45 by default up to
    // 0.9 for the bobble hat.
    auto accent = std::make_shared<Material>(Look{.roughness = roughness}, "accent");
    accent->set_next_pass(outline_material(INK, PawnLooks::OUTLINE_WIDTH));
    return accent;
}

static void _hat(MeshBuilder& b)
{
    b.surface("camp");
    b.turned({{0.066f, 0}, {0.070f, 0.013f}, {0.069f, 0.036f}, {0.060f, 0.07f}, {0.042f, 0.11f}, {0.036f, 0.13f}});
    b.at({0, 0.148f, 0}).sphere(0.047f);
    // Back to the origin: the heights in these profiles count from the ground, not from the middle
    // of the head.
    b.at({0, 0, 0}).turned({{0.068f, 0.158f}, {0.066f, 0.166f}, {0.042f, 0.176f}}, 0.9f);
    b.turned({{0.041f, 0.188f}, {0.040f, 0.206f}, {0.034f, 0.213f}, {0, 0.215f}}, 0.9f);
    b.surface("accent", _accent(0.8f)).color(STRAW);
    b.at({0, 0.160f, 0}).torus(0.0635f, 0.0065f);
    // Spans 0.1755 to 0.1885 and so closes the gap between the brim, which ends at 0.176, and the
    // upper hat, which starts at 0.188.
    b.at({0, 0.182f, 0}).cone(0.0435f, 0.0425f, 0.013f);
}

// Body and lid are two profiles with a gap between them, the spout is two cones towards -z, and
// the handle lies opposite.
static void _teapot(MeshBuilder& b)
{
    b.surface("camp");
    b.turned({{0.034f, 0}, {0.037f, 0.007f}, {0.032f, 0.016f}, {0.047f, 0.034f}, {0.053f, 0.058f}, {0.049f, 0.082f},
        {0.037f, 0.097f}});
    b.turned({{0.039f, 0.103f}, {0.037f, 0.113f}, {0.033f, 0.120f}, {0.030f, 0.122f}, {0, 0.123f}}, 0.9f);
    b.at({0, 0.058f, -0.046f}, {-0.46f, 0, 0}).cone(0.018f, 0.011f, 0.050f);
    b.at({0, 0.090f, -0.057f}, {-0.08f, 0, 0}).cone(0.011f, 0.009f, 0.034f);
    b.surface("accent", _accent()).color(IVORY);
    // Hides the gap between body and lid: it reaches from 0.092 to 0.106, while the gap goes from
    // 0.097 to 0.103.
    b.at({0, 0.099f, 0}).torus(0.037f, 0.007f);
    b.at({0, 0.108f, -0.0585f}).torus(0.0065f, 0.0045f);
    // The quarter turn about z stands the ring upright, in line with the spout. Its inner half is
    // sunk in the body, so only a handle shows.
    b.at({0, 0.066f, 0.043f}, {0, 0, glm::half_pi<float>()}).torus(0.022f, 0.0075f);
    b.at({0, 0.012f, 0}).torus(0.034f, 0.006f);
}

/// The tellers' animals: the plain pawn's body, a head of its own, a muzzle and two eyes of ink.
static void _hare(MeshBuilder& b)
{
    b.surface("camp");
    b.turned({{0.066f, 0}, {0.070f, 0.013f}, {0.069f, 0.036f}, {0.060f, 0.07f}, {0.044f, 0.105f}, {0.036f, 0.125f}});
    b.at({0, 0.155f, -0.004f}, {}, {1.04f, 0.92f, 1}).sphere(0.056f);
    // An ear is a stretched and flattened sphere, 0.030 * 1.8 = 0.054 from middle to tip. `side`
    // mirrors both its place and its lean.
    for (const float side : {-1.f, 1.f})
        b.at({side * 0.030f, 0.226f, 0.034f}, {0.45f, 0, -side * 0.22f}, {0.72f, 1.8f, 0.42f}).sphere(0.030f);
    b.surface("accent", _accent(0.7f)).color(IVORY);
    // The inner ear has the tilt of the outer one but lies further towards -z, so that it comes
    // out at the front. Change both loops together.
    for (const float side : {-1.f, 1.f})
        b.at({side * 0.030f, 0.2275f, 0.0215f}, {0.45f, 0, -side * 0.22f}, {0.44f, 1.4f, 0.12f}).sphere(0.030f);
    b.at({0, 0.046f, 0.052f}).sphere(0.018f);
    b.at({0, 0.143f, -0.051f}, {}, {1.5f, 0.95f, 0.7f}).sphere(0.017f);
    b.color(INK);
    for (const float side : {-1.f, 1.f})
        b.at({side * 0.026f, 0.168f, -0.050f}, {}, {1, 1.4f, 0.6f}).sphere(0.0065f);
    b.at({0, 0.151f, -0.063f}, {}, {1.3f, 0.9f, 0.7f}).sphere(0.005f);
}

// The paint itself tells what glows: red of at least 0.9 with blue of at most 0.7. The panes'
// #FFD48A, with red 1 and blue 0.54, passes; IVORY fails by its blue of 0.89 and BRONZE by its red
// of 0.63. Another paint on this material has to keep clear of those limits unless it is to shine.
// What is lit gets a fixed orange, and its glow breathes between 0.7 and 1.
static std::shared_ptr<Material> _flame()
{
    // One shader for all callers; only the material around it is made anew.
    static const auto shader = std::make_shared<SurfaceShader>("lantern", R"(
void surface(inout Surface s)
{
    float lit = step(0.9, s.shade.r) * step(s.shade.b, 0.7);
    float breath = 0.85 + 0.15 * sin(time * 2.1) * sin(time * 0.7);
    s.color = s.shade.rgb;
    s.color = mix(s.color, vec3(1.0, 0.55, 0.14), lit);
    s.emission += lit * vec3(0.8, 0.39, 0.08) * breath;
}
)");
    auto accent = std::make_shared<Material>(shader, Look{.roughness = 0.35f}, "accent");
    accent->set_next_pass(outline_material(INK, PawnLooks::OUTLINE_WIDTH));
    return accent;
}

// Six panels between a foot and a roof, with the flames laid on the panels. Panels and flames
// stand at half steps, the posts at whole ones, so that each post covers the seam between two
// panels.
static void _lantern(MeshBuilder& b)
{
    b.surface("camp");
    b.turned({{0.066f, 0}, {0.070f, 0.013f}, {0.068f, 0.030f}, {0.050f, 0.040f}}, 0.9f);
    b.turned({{0.066f, 0.168f}, {0.064f, 0.176f}, {0.044f, 0.204f}, {0.034f, 0.212f}, {0, 0.213f}}, 0.7f);
    b.corners(6);
    for (int i = 0; i < 6; i++) {
        // At 30, 90, 150 degrees and so on. Turning by the same angle as the place makes the thin
        // side of the panel face outwards.
        const float a = glm::two_pi<float>() * (float(i) + 0.5f) / 6;
        b.at({std::sin(a) * 0.047f, 0.104f, std::cos(a) * 0.047f}, {0, a, 0})
            .rounded_box({0.041f, 0.112f, 0.012f}, 0.005f);
    }
    b.corners(0);
    b.surface("accent", _flame()).color(BRONZE);
    b.at({0, 0.044f, 0}).torus(0.054f, 0.007f).at({0, 0.164f, 0}).torus(0.056f, 0.007f);
    for (int i = 0; i < 6; i++) {
        const float a = glm::two_pi<float>() * float(i) / 6;
        // Each post is 0.12 high around 0.104, and so runs exactly from the middle of the lower
        // ring at 0.044 to that of the upper one at 0.164.
        b.at({std::sin(a) * 0.054f, 0.104f, std::cos(a) * 0.054f}).cylinder(0.006f, 0.12f);
    }
    b.color(Color::hex("#FFD48A"));
    for (int i = 0; i < 6; i++) {
        const float a = glm::two_pi<float>() * (float(i) + 0.5f) / 6;
        // Pressed flat to a half depth of about 0.005, the flame stands out less than 0.003 from
        // its panel.
        b.at({std::sin(a) * 0.0505f, 0.098f, std::cos(a) * 0.0505f}, {0, a, 0}, {1, 2.1f, 0.42f}).sphere(0.0125f);
    }
}

static void _tortoise(MeshBuilder& b)
{
    constexpr float BACK = 0.006f; // the shell stands behind the middle, so that the head has room
    // Turns about the shell's own axis, which lies at BACK, and only then moves outwards. In the
    // other order the plates would circle the pawn's middle and sit unevenly on the shell.
    const auto shell = [](float angle, Vec3 offset) {
        return glm::translate(glm::rotate(glm::translate(Mat4(1), Vec3(0, 0, BACK)), angle, UP), offset);
    };
    b.surface("camp");
    b.at({0, 0, BACK})
        .turned({{0.054f, 0.026f}, {0.063f, 0.030f}, {0.063f, 0.042f}, {0.059f, 0.066f}, {0.047f, 0.087f},
            {0.029f, 0.099f}, {0, 0.102f}});
    b.at({0, 0.062f, -0.0455f}).sphere(0.0265f);
    b.corners(6);
    // The half step leaves the seam between two plates, at 180 degrees, above the head. The tilt
    // of 0.98, about 56 degrees, lays each plate along the slope of the shell.
    for (int i = 0; i < 6; i++)
        b.at(glm::rotate(
                 shell(glm::two_pi<float>() * (float(i) + 0.5f) / 6, {0, 0.067f, 0.0540f}), 0.98f, Vec3(1, 0, 0)))
            .cone(0.0250f, 0.0185f, 0.011f);
    b.corners(0);
    b.surface("accent", _accent(0.7f)).color(IVORY);
    b.at({0, 0, BACK}).turned({{0.048f, 0}, {0.053f, 0.010f}, {0.050f, 0.026f}}, 0.9f);
    b.at({0, 0.032f, BACK}).torus(0.0585f, 0.0055f);
    b.color(INK);
    for (const float side : {-1.f, 1.f})
        b.at({side * 0.0125f, 0.071f, -0.0675f}, {}, {1, 1.3f, 0.5f}).sphere(0.0052f);
}

// A goblet with a skin on top, laced with sixteen cords between the band at its waist and the rim.
static void _drum(MeshBuilder& b)
{
    b.surface("camp");
    b.turned({{0.050f, 0}, {0.054f, 0.010f}, {0.036f, 0.050f}, {0.034f, 0.070f}, {0.052f, 0.110f}, {0.064f, 0.150f},
        {0.062f, 0.176f}});
    b.turned({{0.058f, 0.188f}, {0.052f, 0.192f}, {0, 0.194f}}, 0.9f);
    b.surface("accent", _accent(0.8f)).color(IVORY);
    b.at({0, 0.184f, 0}).torus(0.061f, 0.0085f);
    b.color(STRAW).at({0, 0.074f, 0}).torus(0.036f, 0.007f);
    // The feet of the cords are spread evenly, 0.393 apart, but their tops lean by 0.2 to
    // alternate sides. So the top of an odd cord and that of the next one come within 0.01 of each
    // other and the lacing zigzags. The number has to stay even, or the last cord finds no partner
    // in the first.
    for (int i = 0; i < 16; i++) {
        const float a = glm::two_pi<float>() * float(i) / 16;
        const Vec3 low = Vec3(std::sin(a), 0, std::cos(a)) * 0.041f + Vec3(0, 0.084f, 0);
        const float c = a + (i % 2 ? 0.2f : -0.2f);
        const Vec3 high = Vec3(std::sin(c), 0, std::cos(c)) * 0.066f + Vec3(0, 0.176f, 0);
        // A cylinder stands along y, so the matrix takes the cord's direction as its y axis and
        // builds two more at right angles to it. Each cord climbs from 0.084 to 0.176, so it is
        // never parallel to z and the cross product has a length to normalise.
        const Vec3 way = glm::normalize(high - low), right = glm::normalize(glm::cross(way, Vec3(0, 0, 1.01f)));
        b.at(Mat4(Vec4(right, 0), Vec4(way, 0), Vec4(glm::cross(right, way), 0), Vec4((low + high) / 2.f, 1)))
            .cylinder(0.0028f, glm::length(high - low));
    }
}

// The tower's coloured profiles leave out the heights from 0.080 to 0.102 and from 0.142 up to the
// gallery; the ivory ones fill them as stripes. Profiles that meet have to share their radius
// there, or a step shows.
static void _lighthouse(MeshBuilder& b)
{
    b.surface("camp");
    b.turned({{0.066f, 0}, {0.070f, 0.013f}, {0.068f, 0.032f}, {0.056f, 0.040f}, {0.046f, 0.080f}}, 0.9f);
    b.turned({{0.0435f, 0.102f}, {0.0385f, 0.142f}}, 0.9f);
    b.turned({{0.050f, 0.214f}, {0.048f, 0.221f}, {0.036f, 0.240f}, {0.030f, 0.243f}, {0, 0.244f}}, 0.7f);
    b.surface("accent", _flame()).color(IVORY);
    b.turned({{0.048f, 0.080f}, {0.0455f, 0.102f}}, 0.9f);
    b.turned({{0.040f, 0.142f}, {0.038f, 0.160f}}, 0.9f);
    b.color(BRONZE).at({0, 0.163f, 0}).cylinder(0.053f, 0.009f);
    // The light fills the space from 0.167 to 0.213, just below the roof at 0.214; the posts
    // around it reach into the roof.
    b.color(Color::hex("#FFD48A")).at({0, 0.190f, 0}).cylinder(0.034f, 0.046f);
    b.color(BRONZE);
    for (int i = 0; i < 6; i++) {
        const float a = glm::two_pi<float>() * float(i) / 6;
        b.at({std::sin(a) * 0.037f, 0.190f, std::cos(a) * 0.037f}).cylinder(0.0045f, 0.05f);
    }
}

// A round house whose wall carries four windows and a door, with five round windows in the roof
// between them.
static void _house(MeshBuilder& b)
{
    b.surface("camp");
    b.turned({{0.066f, 0}, {0.070f, 0.010f}, {0.066f, 0.020f}, {0.054f, 0.024f}, {0.053f, 0.126f}}, 0.9f);
    b.turned(
        {{0.063f, 0.122f}, {0.063f, 0.129f}, {0.047f, 0.166f}, {0.034f, 0.196f}, {0.029f, 0.200f}, {0, 0.201f}}, 0.7f);
    b.surface("accent", _flame()).color(IVORY);
    b.at({0.040f, 0.168f, 0.030f}).cylinder(0.013f, 0.060f);
    b.at({0, 0.024f, 0}).torus(0.057f, 0.006f);
    for (int i = 0; i < 5; i++) {
        const float a = glm::two_pi<float>() * (float(i) + 0.5f) / 5;
        // Index 2 is at 2.5 / 5 of the circle, 180 degrees, which is the front at -z.
        const bool is_door = i == 2;
        const Vec3 size = is_door ? Vec3(0.030f, 0.058f, 0.014f) : Vec3(0.030f, 0.036f, 0.012f);
        const float y = is_door ? 0.052f : 0.066f;
        b.color(is_door ? BRONZE : IVORY);
        b.at({std::sin(a) * 0.0515f, y, std::cos(a) * 0.0515f}, {0, a, 0}).rounded_box(size, 0.005f);
        // 0.63 is half of the 72 degrees between two openings, so the roof window comes between
        // those in the wall. The tilt of 1.1 lays it against the roof.
        const Mat4 slope = glm::rotate(
            glm::translate(glm::rotate(Mat4(1), a + 0.63f, UP), Vec3(0, 0.149f, 0.0535f)), 1.1f, Vec3(1, 0, 0));
        b.color(IVORY).at(slope).cylinder(0.0155f, 0.012f);
        // Moved 0.003 along the window's own axis, so that the lit disc comes out of its frame
        // instead of vanishing in it.
        b.color(Color::hex("#FFD48A"))
            .at(slope * glm::translate(Mat4(1), Vec3(0, 0.003f, 0)))
            .cylinder(0.0105f, 0.0115f);
        // The pane's centre lies 0.003 further out than the frame's, for the same reason; the door
        // gets none.
        if (!is_door)
            b.color(Color::hex("#FFD48A"))
                .at({std::sin(a) * 0.0545f, y, std::cos(a) * 0.0545f}, {0, a, 0})
                .rounded_box({0.021f, 0.027f, 0.0125f}, 0.004f);
    }
}

// ---------------------------------------------------------------------------------------------------------------------
// The chess set, of chalk

static void _chess_foot(MeshBuilder& b)
{
    // Foot and stem of four of the five pieces. It opens the coloured surface, on which the caller
    // goes on with the head, so it has to be called first. The stem ends at 0.118 with a radius of
    // 0.028.
    b.surface("camp", PawnSkinLook::skin_matte());
    b.turned(
        {{0.066f, 0}, {0.070f, 0.012f}, {0.067f, 0.030f}, {0.046f, 0.050f}, {0.032f, 0.085f}, {0.028f, 0.118f}}, 0.9f);
}

// Opens the accent surface, so whatever the caller adds afterwards is no longer of the seat's
// colour. Call it when the coloured parts are done.
static void _ring(MeshBuilder& b, Color color, float height, float radius, float thickness = 0.009f)
{
    b.surface("accent", _accent()).color(color);
    b.at({0, height, 0}).torus(radius, thickness);
}

static void _chess_pawn(MeshBuilder& b)
{
    _chess_foot(b);
    b.turned({{0.028f, 0.122f}, {0.040f, 0.133f}, {0.046f, 0.148f}, {0.047f, 0.162f}, {0.043f, 0.178f},
                 {0.036f, 0.190f}, {0.028f, 0.198f}, {0, 0.201f}},
        0.9f);
    // Covers 0.109 to 0.127 and with it the gap between the stem, which ends at 0.118, and the
    // head, which starts at 0.122. The bishop, the queen and the king hide theirs in the same way.
    _ring(b, IVORY, 0.118f, 0.034f);
}

// Has a broader body than the others and so no _chess_foot. The profile closes flat at 0.170; that
// floor, not the top of the battlements, is the crown.
static void _chess_rook(MeshBuilder& b)
{
    b.surface("camp", PawnSkinLook::skin_matte());
    b.turned({{0.066f, 0}, {0.070f, 0.012f}, {0.066f, 0.032f}, {0.048f, 0.046f}, {0.046f, 0.130f}, {0.060f, 0.146f},
        {0.060f, 0.170f}, {0, 0.170f}});
    // Each block goes from 0.167 to 0.193 and is thus sunk 0.003 into the floor, which leaves no
    // slit below it.
    for (int i = 0; i < 6; i++) {
        const float a = glm::two_pi<float>() * float(i) / 6;
        b.at({std::sin(a) * 0.050f, 0.180f, std::cos(a) * 0.050f}, {0, a, 0})
            .rounded_box({0.030f, 0.026f, 0.018f}, 0.004f);
    }
    _ring(b, IVORY, 0.046f, 0.050f, 0.007f);
}

static void _chess_bishop(MeshBuilder& b)
{
    _chess_foot(b);
    b.turned(
        {{0.026f, 0.122f}, {0.045f, 0.148f}, {0.046f, 0.172f}, {0.037f, 0.198f}, {0.029f, 0.211f}, {0, 0.212f}}, 0.9f);
    _ring(b, IVORY, 0.120f, 0.034f);
    // The mitre's notch is a slanted bar set into the front of the head, in the ivory that _ring
    // has chosen.
    b.at({0, 0.176f, -0.030f}, {0.5f, 0, 0.7f}).rounded_box({0.052f, 0.009f, 0.030f}, 0.004f);
}

static void _chess_queen(MeshBuilder& b)
{
    _chess_foot(b);
    b.turned(
        {{0.026f, 0.124f}, {0.030f, 0.150f}, {0.046f, 0.196f}, {0.030f, 0.198f}, {0.030f, 0.208f}, {0, 0.209f}}, 0.9f);
    // The beads stand on the edge of the crown and leave the middle to the seat's sign.
    for (int i = 0; i < 8; i++) {
        const float a = glm::two_pi<float>() * float(i) / 8;
        b.at({std::sin(a) * 0.042f, 0.206f, std::cos(a) * 0.042f}).sphere(0.0095f);
    }
    _ring(b, BRASS, 0.122f, 0.034f);
}

static void _chess_king(MeshBuilder& b)
{
    _chess_foot(b);
    b.turned(
        {{0.026f, 0.124f}, {0.032f, 0.150f}, {0.046f, 0.190f}, {0.048f, 0.204f}, {0.036f, 0.216f}, {0.020f, 0.222f}},
        0.9f);
    b.turned({{0.018f, 0.220f}, {0.031f, 0.234f}, {0.032f, 0.246f}, {0.029f, 0.254f}, {0, 0.255f}}, 0.9f);
    _ring(b, BRASS, 0.122f, 0.034f);
    b.at({0, 0.198f, 0}).torus(0.046f, 0.006f);
}

// ---------------------------------------------------------------------------------------------------------------------
// Toys and what else stands about

static void _bobble_hat(MeshBuilder& b)
{
    b.surface("camp");
    b.turned({{0.066f, 0}, {0.070f, 0.013f}, {0.069f, 0.036f}, {0.060f, 0.07f}, {0.042f, 0.11f}, {0.036f, 0.13f}});
    b.at({0, 0.148f, 0}).sphere(0.050f);
    // Twelve corners are for the knitted part only; the setting lasts, so it goes back to 0 before
    // the brim.
    b.corners(12).at({0, 0, 0}).turned(
        {{0.058f, 0.162f}, {0.056f, 0.186f}, {0.042f, 0.208f}, {0.030f, 0.214f}, {0, 0.215f}}, 0.2f);
    b.corners(0).surface("accent", _accent(0.9f)).color(IVORY);
    b.at({0, 0.162f, 0}).torus(0.054f, 0.010f);
    // The bobble hangs behind, at +z, where it leaves the top free for the sign.
    b.at({0, 0.196f, 0.058f}).sphere(0.021f);
}

static void _spinning_top(MeshBuilder& b)
{
    b.surface("camp");
    b.turned({{0.012f, 0}, {0.020f, 0.006f}, {0.050f, 0.058f}, {0.069f, 0.094f}, {0.069f, 0.108f}, {0.052f, 0.134f},
                 {0.020f, 0.156f}, {0.016f, 0.182f}, {0.030f, 0.190f}, {0.030f, 0.202f}, {0, 0.204f}},
        0.9f);
    b.surface("accent", _accent()).color(IVORY);
    // Each radius is that of the profile at the same height, so half of the ring shows: at 0.076
    // the body is about 0.0595 wide from its axis, and the ring takes 0.060. Move a ring and its
    // radius has to follow.
    b.at({0, 0.076f, 0})
        .torus(0.060f, 0.005f)
        .at({0, 0.101f, 0})
        .torus(0.069f, 0.006f)
        .at({0, 0.126f, 0})
        .torus(0.058f, 0.005f);
}

static void _spice_mill(MeshBuilder& b)
{
    b.surface("camp");
    b.turned({{0.060f, 0}, {0.064f, 0.012f}, {0.058f, 0.040f}, {0.036f, 0.060f}, {0.044f, 0.086f}, {0.044f, 0.104f},
        {0.030f, 0.122f}});
    b.turned(
        {{0.032f, 0.132f}, {0.048f, 0.152f}, {0.050f, 0.172f}, {0.038f, 0.192f}, {0.030f, 0.196f}, {0, 0.197f}}, 0.9f);
    b.surface("accent", _accent()).color(BRASS);
    b.at({0, 0.127f, 0}).torus(0.033f, 0.006f);
    // Laid along x by the quarter turn, the arm goes from 0.027, inside the head, to 0.077, where
    // the upright grip takes over.
    b.at({0.052f, 0.186f, 0}, {0, 0, glm::half_pi<float>()}).cylinder(0.0055f, 0.050f);
    b.color(BRONZE).at({0.078f, 0.202f, 0}).cylinder(0.005f, 0.030f).at({0.078f, 0.222f, 0}).sphere(0.013f);
}

static void _balloon(MeshBuilder& b)
{
    b.surface("camp");
    b.turned({{0.050f, 0}, {0.054f, 0.008f}, {0.046f, 0.018f}, {0, 0.018f}}, 0.9f);
    b.turned({{0.020f, 0.086f}, {0.040f, 0.106f}, {0.064f, 0.148f}, {0.069f, 0.178f}, {0.060f, 0.214f},
        {0.038f, 0.236f}, {0.028f, 0.240f}, {0, 0.241f}});
    b.surface("accent", _accent(0.8f)).color(STRAW);
    b.at({0, 0.036f, 0}).cone(0.024f, 0.030f, 0.038f);
    b.color(BRONZE).at({0, 0.056f, 0}).torus(0.030f, 0.005f);
    // The ropes alone join the basket to the balloon: they go from 0.054, at the ring, to 0.094, a
    // little way into the envelope, which begins at 0.086.
    for (int i = 0; i < 4; i++) {
        const float a = glm::two_pi<float>() * (float(i) + 0.5f) / 4;
        b.at({std::sin(a) * 0.024f, 0.074f, std::cos(a) * 0.024f}).cylinder(0.0028f, 0.040f);
    }
    b.color(IVORY).at({0, 0.178f, 0}).torus(0.0675f, 0.006f);
}

static void _circus(MeshBuilder& b)
{
    b.surface("camp");
    b.turned({{0.066f, 0}, {0.068f, 0.010f}, {0.060f, 0.014f}, {0.058f, 0.090f}}, 0.9f);
    b.turned(
        {{0.070f, 0.100f}, {0.066f, 0.112f}, {0.040f, 0.160f}, {0.031f, 0.192f}, {0.030f, 0.200f}, {0, 0.201f}}, 0.9f);
    b.surface("accent", _accent(0.8f)).color(IVORY);
    // The scallops hide the open space between the wall, which ends at 0.090, and the roof's edge
    // at 0.100. Twelve of them just touch: the circle of radius 0.063 gives each 0.033, which is
    // its width.
    for (int i = 0; i < 12; i++) {
        const float a = glm::two_pi<float>() * float(i) / 12;
        b.at({std::sin(a) * 0.063f, 0.096f, std::cos(a) * 0.063f}, {0, a, 0}, {1, 1, 0.5f}).sphere(0.0165f);
    }
    for (int i = 0; i < 6; i++) {
        const float a = glm::two_pi<float>() * (float(i) + 0.5f) / 6;
        b.at({std::sin(a) * 0.0585f, 0.046f, std::cos(a) * 0.0585f}, {0, a, 0})
            .rounded_box({0.018f, 0.062f, 0.006f}, 0.003f);
    }
    b.color(BRASS).at({0, 0.190f, 0}).torus(0.031f, 0.006f);
}

static void _little_bus(MeshBuilder& b)
{
    b.surface("camp");
    b.at({0, 0.070f, 0}).rounded_box({0.104f, 0.084f, 0.134f}, 0.024f);
    b.at({0, 0.132f, 0}).rounded_box({0.092f, 0.044f, 0.112f}, 0.020f);
    b.surface("accent", _accent()).color(IVORY);
    // 0.108 wide against the body's 0.104, so the window band stands out by 0.002 on either side.
    b.at({0, 0.104f, 0}).rounded_box({0.108f, 0.026f, 0.126f}, 0.008f);
    b.color(INK);
    // The quarter turn lays the axles along x. Height and radius are both 0.022, so the wheels
    // just touch the ground.
    for (const float x : {-0.048f, 0.048f})
        for (const float z : {-0.040f, 0.040f})
            b.at({x, 0.022f, z}, {0, 0, glm::half_pi<float>()}).cylinder(0.022f, 0.018f);
    b.color(STRAW);
    for (const float x : {-0.020f, 0.020f})
        b.at({x, 0.056f, -0.066f}).sphere(0.010f);
    b.at({0, 0.160f, 0.040f}).rounded_box({0.060f, 0.020f, 0.030f}, 0.007f);
}

// The crown is the height at which a model closes on top. For turned profiles it is their last
// point, as 0.215 for the hat; the hare's is the top of its flattened head, 0.155 + 0.056 * 0.92 =
// 0.2065, and the bus's its roof, 0.132 + 0.022 = 0.154. The bus carries its sign a little
// forward, clear of the luggage.
static constexpr Recipe RECIPES[] = {
    {"skin_chess_pawn", _chess_pawn, 0.201f},
    {"skin_chess_rook", _chess_rook, 0.170f},
    {"skin_chess_bishop", _chess_bishop, 0.212f},
    {"skin_chess_queen", _chess_queen, 0.209f},
    {"skin_chess_king", _chess_king, 0.255f},
    {"skin_tuque", _bobble_hat, 0.215f},
    {"skin_toupie", _spinning_top, 0.204f},
    {"skin_moulin", _spice_mill, 0.197f},
    {"skin_montgolfiere", _balloon, 0.241f},
    {"skin_chapiteau", _circus, 0.201f},
    {"skin_car", _little_bus, 0.154f, -0.014f},
    {"skin_chapeau", _hat, 0.215f},
    {"skin_theiere", _teapot, 0.123f},
    {"skin_tambour", _drum, 0.194f},
    {"skin_tortue", _tortoise, 0.102f, 0.006f},
    {"skin_lievre", _hare, 0.2065f, -0.006f},
    {"skin_lanterne", _lantern, 0.213f},
    {"skin_phare", _lighthouse, 0.244f},
    {"skin_maison", _house, 0.201f},
};

// An id without a recipe gives an empty skin.
PawnSkin drawn_pawn_skin(std::string_view id, int seat)
{
    const auto* recipe = std::ranges::find(RECIPES, id, &Recipe::id);
    if (recipe == std::end(RECIPES))
        return {};
    // The sign is part of the mesh, so the name holds the seat as well as the id. The pointer
    // taken along is into a static table and stays valid however late the recipe runs.
    return {mesh(fmt::format("{} {}", id, seat), [recipe, seat](MeshBuilder& b) {
        recipe->build(b);
        auto sign = SeatSign::outline(seat);
        for (Vec2& point : sign)
            point *= 0.027f;
        // Lifted by 0.0015, as a sign in the same plane as the crown would flicker against it.
        b.color(IVORY).at({0, recipe->crown + 0.0015f, recipe->crown_z}).polygon(sign);
    })};
}
