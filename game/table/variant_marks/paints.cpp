/*
 * Places marks on the ring and builds the materials and meshes that they share. Materials live in
 * function-local statics, so marks with the same look use the same object and a change to one
 * shows on them all. Shapes are built in lambdas, under names that tell variants of a shape apart.
 */
#include "game/table/variant_marks/paints.h"
#include "engine/base/polygon.h"
#include "engine/world/meshes/surface_shader.h"

Vec3 marks::place_on_ring(int ring_index)
{
    constexpr int SIZE = BoardConfig::RING_SIZE;
    // In C++ a remainder keeps the sign of the dividend, so one `%` isn't enough: −1 stays −1,
    // then becomes SIZE − 1, the last cell.
    return LudoBoardLayout::center_of(LudoBoardLayout::ring_cell((ring_index % SIZE + SIZE) % SIZE));
}

const std::shared_ptr<Material>& marks::flat()
{
    static const auto material =
        std::make_shared<Material>(Look{.shading = Shading::UNSHADED, .faces = Faces::BOTH}, "flat mark");
    return material;
}

std::shared_ptr<Material> marks::toy(Color edge, float outline)
{
    // Holds one material for each pair of edge colour and outline width, compared exactly. Entries
    // are never removed.
    static std::vector<std::tuple<Color, float, std::shared_ptr<Material>>> toys;
    for (const auto& [known_edge, known_outline, material] : toys)
        if (known_edge == edge && known_outline == outline)
            return material;
    auto material = std::make_shared<Material>(Look{.roughness = 0.85f}, "toy");
    // A width of 0 or less gives a toy without an outline, which is still kept under that width.
    if (outline > 0)
        material->set_next_pass(outline_material(edge, outline));
    toys.emplace_back(edge, outline, material);
    return material;
}

MeshInstance& marks::add_part(Node& parent, std::string name, std::shared_ptr<Mesh> mesh, Vec3 position, Color tint)
{
    auto& part = parent.add<MeshInstance>(std::move(mesh));
    part.set_name(std::move(name));
    part.set_position(position);
    part.set_tint(tint);
    part.set_casts_shadow(false);
    return part;
}

std::shared_ptr<Mesh> marks::flat_ring(float inner, float outer)
{
    return mesh(fmt::format("mark ring {} {}", inner, outer),
        [=](MeshBuilder& b) { b.surface("ring", flat()).ring(inner, outer); });
}

std::shared_ptr<Mesh> marks::ball(float radius)
{
    return mesh(fmt::format("mark ball {}", radius),
        [=](MeshBuilder& b) { b.surface("ball", flat()).corners(12).sphere(radius); });
}

void marks::add_decal(MeshBuilder& b, std::span<const Vec2> outline, Color color, const Mat4& place)
{
    constexpr float EDGE = 0.03f;
    constexpr Vec3 ABOVE{0, 0.012f, 0};
    b.at(place).color(ink::DARK).polygon(grown(outline, EDGE));
    // Multiplied on the right, the offset follows the axes of `place`. It keeps the two polygons
    // out of one plane, where they would flicker.
    b.at(glm::translate(place, ABOVE)).color(color).polygon(outline);
}

const std::vector<Vec2>& marks::chevron()
{
    static const std::vector<Vec2> outline{{0, -0.5f}, {0.5f, 0}, {0.5f, 0.4f}, {0, -0.1f}, {-0.5f, 0.4f}, {-0.5f, 0}};
    return outline;
}

std::shared_ptr<Mesh> marks::bubble(bool is_dashed)
{
    static const auto shader = std::make_shared<SurfaceShader>("bubble", R"(
uniform float dash_count;
void surface(inout Surface s)
{
    float sight = abs(dot(s.normal, s.to_eye));
    float rim = smoothstep(0.75, 0.12, sight);
    float glint = smoothstep(0.93, 0.97, dot(s.normal, normalize(vec3(-0.45, 0.8, 0.4))));
    float dash = dash_count > 0.0 ? step(0.42, fract(s.uv.x * dash_count + time * 0.6)) : 1.0;
    s.color = mix(s.color, vec3(1.0), max(glint, 0.25 * rim));
    s.opacity *= max((0.12 + 0.75 * rim) * mix(0.3, 1.0, dash), 0.85 * glint);
}
)");
    return mesh(is_dashed ? "dashed bubble" : "bubble", [=](MeshBuilder& b) {
        auto material = std::make_shared<Material>(
            shader, Look{.shading = Shading::UNSHADED, .transparency = Transparency::BLEND, .priority = 2}, "bubble");
        material->set("dash_count", is_dashed ? 14.0 : 0.0);
        b.surface("bubble", material).corners(16).sphere(1);
    });
}
