/*
 * Makes one porcelain material for each seat up front, tinted copies on demand, and the mesh of a
 * seat's pawn. The materials go through _manage_outline, which notes them with their outline pass,
 * so that set_outlined can switch the outlines of all of them together. The body's surface is
 * built without a material: whoever shows the mesh sets one on surface 0, while the sign brings
 * its own trim.
 */
#include "game/board/pawns/pawn_looks.h"
#include "engine/world/meshes/mesh_builder.h"
#include "engine/world/meshes/surface_shader.h"
#include "game/board/pawns/pawn_skin_look.h"
#include "game/board/table/board_meshes.h"
#include "game/rules/player_palette.h"
#include "game/widgets/kit/seat_sign.h"
#include <glm/trigonometric.hpp>

static const Color INK = Color::hex("#1A1638");
static const Color IVORY = Color::hex("#FFF6E3");

/// Porcelain: its glint keeps to one side, clear of the sign on the head; from right above there is no room for both.
static std::shared_ptr<SurfaceShader> _porcelain()
{
    // The three weights make glint nearly a unit vector (0.775² + 0.62² + 0.1² ≈ 0.995), so the
    // dot product reads as a cosine: full light within about 9° of it, none beyond about 15°.
    return std::make_shared<SurfaceShader>("porcelain", R"(
void surface(inout Surface s)
{
    vec3 right = normalize(vec3(s.to_eye.z, 0.0, -s.to_eye.x));
    vec3 glint = 0.775 * s.to_eye - 0.62 * right + 0.1 * cross(s.to_eye, right);
    s.emission += smoothstep(0.962, 0.985, dot(s.normal, glint)) * smoothstep(0.97, 0.92, s.to_eye.y);
}
)");
}

PawnLooks::PawnLooks()
{
    const auto porcelain = _porcelain();
    const auto outline = outline_material(INK, OUTLINE_WIDTH);
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++) {
        const Look look{.color = painted(PlayerPalette::shared().main(seat)), .roughness = 0.5f};
        auto& material = _materials[std::size_t(seat)];
        material = std::make_shared<Material>(porcelain, look, "pawn " + std::to_string(seat));
        // Has to come before _manage_outline, which reads the pass back from the material.
        material->set_next_pass(outline);
        _manage_outline(material);
    }
}

std::shared_ptr<Material> PawnLooks::tinted(const Material& skin, Color color)
{
    // Copies are found again by colour alone, so equal colours share one material.
    const auto known = std::ranges::find(_tinted, color, [](const auto& material) { return material->color(); });
    if (known != _tinted.end())
        return *known;
    const auto material = _tinted.emplace_back(skin.copy());
    material->set_color(color);
    if (const auto& outline = material->next_pass())
        outline->set("outline_color", PawnSkinLook::outline_color(color));
    _manage_outline(material);
    return material;
}

void PawnLooks::_manage_outline(const std::shared_ptr<Material>& material)
{
    // The outline is noted while it still hangs on the material: set_outlined(false) clears
    // next_pass, and this list is where it comes back from.
    _outlines.push_back({material, material->next_pass()});
    // Repeating the present state brings the new material in line with the others.
    set_outlined(_is_outlined);
}

void PawnLooks::set_outlined(bool outlined)
{
    _is_outlined = outlined;
    for (const auto& [material, outline] : _outlines)
        material->set_next_pass(outlined ? outline : nullptr);
}

/// A stout little fellow who looks along −z. There are sixteen of him in every picture, so what nobody sees is left
/// out.
static void _build_pawn(MeshBuilder& b, int seat)
{
    constexpr float HEAD = 0.061f;
    constexpr float MIDDLE = 0.154f;
    const auto at_head = [](float degrees) {
        const float angle = glm::radians(degrees);
        return Vec2(std::cos(angle) * HEAD, MIDDLE + std::sin(angle) * HEAD);
    };
    const Vec2 crown = at_head(48);
    const Vec2 top(0, MIDDLE + HEAD);
    b.surface("seat").corners(15);
    b.turned({{0.067f, 0}, {0.073f, 0.014f}, {0.071f, 0.04f}, {0.06f, 0.075f}, {0.041f, 0.113f}});
    // The head begins at height 0.110, a little below the body's end at 0.113, so no gap shows.
    // From the crown to the top it is a single flat cone.
    b.turned({at_head(-46), at_head(-16), at_head(16), crown, top}, 1);

    // The sign lies on the crown, so that it reads from above.
    static const auto trim = std::make_shared<Material>(Look{.roughness = 0.45f}, "trim");
    b.surface("trim", trim).color(IVORY);
    const auto sign = SeatSign::outline(seat);
    const auto count = std::uint32_t(sign.size());
    const std::uint32_t middle = b.vertex(Vec3(0, top.y + 0.002f, 0), UP);
    for (const Vec2 point : sign) {
        const Vec2 way = point * 0.031f;
        // Follows the slope of that cone, 0.002 above it. A point 1 from the sign's middle lies
        // 0.031 out, 76% of the way to the crown, at a height of about 0.205.
        b.vertex({way.x, std::lerp(top.y, crown.y, glm::length(way) / crown.x) + 0.002f, way.y}, UP);
    }
    // Relies on the rim vertices following the middle one without a break; the modulo joins the
    // last to the first.
    for (std::uint32_t i = 0; i < count; i++)
        b.triangle(middle, middle + 1 + (i + 1) % count, middle + 1 + i);
}

std::shared_ptr<Mesh> PawnLooks::mesh_of(int seat)
{
    return mesh("pawn " + std::to_string(seat), [seat](MeshBuilder& b) { _build_pawn(b, seat); });
}
