/*
 * Builds the one mesh that all dice share, turns values into rotations and back, and draws a die
 * with its squash, shadow and glow. The rotation sits on the cube, but position and squash sit on
 * its parent, so the die flattens vertically whichever face is up. Set the rotation before the
 * shape, because the shape reads it to keep the die's edges out of the ground. The rotations
 * listed for each value must agree with the table of face normals.
 */
#include "game/table/board/dice/die.h"
#include "engine/world/meshes/surface_shader.h"
#include "game/table/board/table/board_meshes.h"
#include <glm/gtc/constants.hpp>

static constexpr float ROUNDING = 0.15f;
static constexpr float QUARTER = glm::half_pi<float>();

/// If two faces are equally high, the first in this order counts.
static constexpr std::pair<int, Vec3> FACE_NORMALS[] = {
    {1, {0, 1, 0}}, {6, {0, -1, 0}}, {2, {1, 0, 0}}, {5, {-1, 0, 0}}, {3, {0, 0, 1}}, {4, {0, 0, -1}}};

static std::shared_ptr<Mesh> _shadow_mesh()
{
    return mesh("die's shadow", [](MeshBuilder& b) {
        const Color dark{0, 0, 0, 1};
        b.surface("shadow",
            std::make_shared<Material>(Look{.shading = Shading::UNSHADED, .transparency = Transparency::BLEND}));
        add_glow(b, 0, 0.42f, dark, dark.with_alpha(0.8f));
        add_glow(b, 0.42f, 0.85f, dark.with_alpha(0.8f), dark.with_alpha(0));
    });
}

static std::shared_ptr<Mesh> _light_mesh()
{
    return mesh("die's light", [](MeshBuilder& b) {
        const Color gold = Color::hex("#FFC93C");
        b.surface("light",
            std::make_shared<Material>(Look{.shading = Shading::UNSHADED, .transparency = Transparency::BLEND}));
        // With its rounded corners, the die's footprint reaches 0.35 * sqrt(2) + 0.15 = 0.645 from
        // the middle, so the ring starts just outside it.
        add_glow(b, 0.67f, 0.9f, Color::hex("#FFF3C0"), gold);
        add_glow(b, 0.9f, 1.4f, gold.with_alpha(0.85f), gold.with_alpha(0));
    });
}

Die3D::Die3D()
    : _shape(add<Node3D>()),
      _cube(_shape.add<MeshInstance>(get_die_mesh())),
      _light(add<MeshInstance>(_light_mesh())),
      _shadow(add<MeshInstance>(_shadow_mesh()))
{
    _light.set_name("Light");
    // Light and shadow lie at slightly different heights above the ground, so that the flat meshes
    // don't flicker against it or each other.
    _light.set_position({0, 0.003f, 0});
    _light.set_casts_shadow(false);
    _light.hide();
    _shadow.set_position({0, 0.004f, 0});
    _shadow.set_casts_shadow(false);
}

/// Returns the distance from the middle of a die of size 1 to its lowest point.
static float _depth(Quat turn)
{
    // The rounded cube is a box of half size 0.35 grown by 0.15: lying flat it gives 0.35 + 0.15 =
    // 0.5, balanced on an edge about 0.645.
    const Vec3 down = glm::abs(glm::inverse(turn) * UP);
    return (down.x + down.y + down.z) * (0.5f - ROUNDING) + ROUNDING;
}

void Die3D::set_shape(float size, float lift, float height, float ground)
{
    constexpr Vec2 SLANT{0.39f, -0.33f}; // direction of the light, per unit downwards
    constexpr float BULGE = 0.55f;
    const float width = 1 + (1 - height) * BULGE;
    // A die that tumbles close to the ground rolls over its edges.
    const float tall = size * height;
    // Near the ground, the edge's depth replaces the lift instead of adding to it: at size 0.3 on
    // an edge, the middle stays at 0.19 until the lift passes about 0.044.
    _shape.set_position({0, std::max(tall / 2 + lift, tall * _depth(turn())), 0});
    _shape.set_scale(Vec3(width, height, width) * size);
    _light.set_scale(size);
    // A lift below the ground's height counts as no fall, which keeps the shadow right under the
    // die at full strength.
    const float fall = std::max(lift - ground, 0.f);
    _shadow.set_position({fall * SLANT.x, ground + 0.004f, fall * SLANT.y});
    _shadow.set_scale(size * (1 + fall * 0.3f));
    _shadow.set_opacity(0.55f / (1 + fall));
}

static std::vector<Vec2> _pips(int value)
{
    constexpr float D = 0.24f;
    std::vector<Vec2> pips;
    // The groups add up: 5 is the middle pip plus both diagonals, 6 is both diagonals plus the
    // middle pair.
    if (value % 2)
        pips.push_back({0, 0});
    if (value > 1)
        pips.insert(pips.end(), {{-D, -D}, {D, D}});
    if (value > 3)
        pips.insert(pips.end(), {{D, -D}, {-D, D}});
    if (value == 6)
        pips.insert(pips.end(), {{-D, 0}, {D, 0}});
    return pips;
}

static void _build(MeshBuilder& b)
{
    constexpr float PIP_RADIUS = 0.085f;
    const auto [body, ink] = Die3D::skin_materials({});
    b.surface("body", body).rounded_box(Vec3(1), ROUNDING, 4);
    b.surface("pips", ink).corners(14);
    for (const auto& [value, out] : FACE_NORMALS) {
        const Vec3 u = out.x == 0 ? Vec3(1, 0, 0) : Vec3(0, 0, 1);
        const Vec3 w = glm::cross(u, out);
        for (const Vec2 pip : _pips(value)) {
            // The pips sit 0.003 outside the face at 0.5, so that they don't flicker against the
            // body.
            const Vec3 place = out * 0.503f + u * pip.x + w * pip.y;
            b.at(Mat4(Vec4(u, 0), Vec4(out, 0), Vec4(glm::cross(u, out), 0), Vec4(place, 1))).disc(PIP_RADIUS);
        }
    }
}

std::shared_ptr<Mesh> Die3D::get_die_mesh()
{
    static const auto die = mesh(_build);
    return die;
}

/// Only the upper face counts, so the others are darkened: from the side, they are just as visible.
static std::shared_ptr<SurfaceShader> _die_shader()
{
    static const auto shader = std::make_shared<SurfaceShader>("die_toon", R"(
void surface(inout Surface s)
{
    s.color *= mix(vec3(0.11, 0.15, 0.3), vec3(1.0), smoothstep(0.5, 0.9, s.normal.y));
}
)");
    return shader;
}

std::array<std::shared_ptr<Material>, 2> Die3D::skin_materials(const DiceSkinDefinition& skin)
{
    constexpr float OUTLINE = 0.03f;
    auto body = std::make_shared<Material>(_die_shader(), Look{.color = skin.body_color, .roughness = 0.3f}, "die");
    body->set_next_pass(outline_material(skin.outline_color, OUTLINE));
    return {body, std::make_shared<Material>(Look{.color = skin.pip_color, .shading = Shading::UNSHADED}, "pips")};
}

void Die3D::apply_skin(const DiceSkinDefinition& skin)
{
    const auto materials = skin_materials(skin);
    _cube.set_surface_material(0, materials[0]);
    _cube.set_surface_material(1, materials[1]);
}

Quat Die3D::resting_basis(int value, float yaw)
{
    const auto turned = [](float angle, Vec3 axis) { return glm::angleAxis(angle, axis); };
    const Vec3 x(1, 0, 0);
    const Vec3 z(0, 0, 1);
    const Quat faces[] = {turned(0, x), turned(QUARTER, z), turned(-QUARTER, x), turned(QUARTER, x),
        turned(-QUARTER, z), turned(2 * QUARTER, x)};
    // The yaw is applied last, about the vertical axis, so it doesn't change the top face. Values
    // outside 1 to 6, such as a 0 for the second die in a roll with one die, lie as a 1.
    return glm::angleAxis(yaw, UP) * (value >= 1 && value <= 6 ? faces[value - 1] : faces[0]);
}

int Die3D::top_value(Quat turn)
{
    std::pair<float, int> top(-2, 0);
    for (const auto& [value, out] : FACE_NORMALS)
        if (const float height = (turn * out).y; height > top.first)
            top = {height, value};
    return top.second;
}
