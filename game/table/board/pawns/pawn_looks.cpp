/*
 * Builds the materials and meshes of the pawns. The constructor makes one porcelain material for
 * each seat, and tinted adds copies of a skin's material, cached by colour. Both kinds are
 * recorded in _outlines together with their outline pass, so that set_outlined can detach the pass
 * and later put the same one back. The meshes consist of a turned body and head and a flat sign;
 * the same builders make a coarse version for the board and a fine one for portraits.
 */
#include "game/table/board/pawns/pawn_looks.h"
#include "engine/world/meshes/mesh_builder.h"
#include "engine/world/meshes/surface_shader.h"
#include "game/interface/widgets/kit/seat_sign.h"
#include "game/ludo/rules/player_palette.h"
#include "game/table/board/pawns/pawn_skin_look.h"
#include "game/table/board/table/board_meshes.h"
#include <glm/trigonometric.hpp>

static const Color INK = Color::hex("#1A1638");
static const Color IVORY = Color::hex("#FFF6E3");

/// Porcelain. The highlight stays on one side, clear of the sign on the head. From straight above there is no room for
/// both, so the highlight disappears.
static std::shared_ptr<SurfaceShader> _porcelain()
{
    // right is perpendicular to to_eye, and so is the cross product to both, so the length of
    // glint is about sqrt(0.60 + 0.38 + 0.01), or 0.997. The dot product with the normal is
    // therefore nearly a cosine, and can pass the upper threshold of 0.985. Other factors must
    // keep that length close to 1.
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
        material->set_next_pass(outline);
        _manage_outline(material);
    }
}

std::shared_ptr<Material> PawnLooks::tinted(const Material& skin, Color color)
{
    // Only the colour is compared, so the skin matters just for the first request in a colour.
    // Later callers share that material.
    const auto found = std::ranges::find(_tinted, color, [](const auto& material) { return material->color(); });
    if (found != _tinted.end())
        return *found;
    const auto material = _tinted.emplace_back(skin.copy());
    material->set_color(color);
    if (const auto& outline = material->next_pass())
        outline->set("outline_color", PawnSkinLook::outline_color(color));
    _manage_outline(material);
    return material;
}

void PawnLooks::_manage_outline(const std::shared_ptr<Material>& material)
{
    // The pass must be recorded before set_outlined runs, which may detach it at once. Read
    // afterwards, next_pass would be null and the outline could not come back.
    _outlines.push_back({material, material->next_pass()});
    set_outlined(_is_outlined);
}

void PawnLooks::set_outlined(bool outlined)
{
    _is_outlined = outlined;
    for (const auto& [material, outline] : _outlines)
        material->set_next_pass(outlined ? outline : nullptr);
}

/// Rounds the corners of a profile, except its ends.
static std::vector<Vec2> _rounded(const std::vector<Vec2>& profile)
{
    // Cuts each corner by replacing it with points at a quarter and three quarters of the segments
    // beside it. n points become 2n: the 5 of the body become 10, and 20 after a second pass. The
    // profile must not be empty.
    std::vector<Vec2> round{profile.front()};
    for (std::size_t i = 1; i < profile.size(); i++)
        for (const float place : {0.25f, 0.75f})
            round.push_back(glm::mix(profile[i - 1], profile[i], place));
    round.push_back(profile.back());
    return round;
}

/// Returns the profile of the head. Pawns are short and stout, and look along −z. There are sixteen in every picture,
/// so details that nobody sees are left out. `is_near` is for a single pawn, as large as a thumb.
static std::vector<Vec2> _head(bool is_near)
{
    constexpr float HEAD = 0.061f;
    constexpr float MIDDLE = 0.154f;
    // The angles must rise from neck to crown and end at 90, where the radius is zero, because the
    // sign's height is searched from that end. The first point lies at about (0.042, 0.110), just
    // around the body's last one at (0.041, 0.113), so no gap shows at the neck.
    std::vector<float> angles{-46, -16, 16, 48, 90};
    if (is_near) {
        angles.clear();
        // From −46 to 90 there are exactly 17 steps of 8 degrees, so the crown is still reached. A
        // step that doesn't divide 136 would leave a hole at the top.
        for (float angle = -46; angle <= 90; angle += 8)
            angles.push_back(angle);
    }
    std::vector<Vec2> head;
    for (const float degrees : angles) {
        const float angle = glm::radians(degrees);
        head.push_back(Vec2(std::cos(angle) * HEAD, MIDDLE + std::sin(angle) * HEAD));
    }
    return head;
}

static void _build_body(MeshBuilder& b, bool is_near)
{
    std::vector<Vec2> body{{0.067f, 0}, {0.073f, 0.014f}, {0.071f, 0.04f}, {0.06f, 0.075f}, {0.041f, 0.113f}};
    if (is_near)
        body = _rounded(_rounded(body));
    b.surface("seat").corners(is_near ? 48 : 15);
    b.turned(body);
    b.turned(_head(is_near), 1);
}

/// The sign lies on top of the head, where it can be seen from above.
static void _build_sign(MeshBuilder& b, int seat, bool is_near)
{
    static const auto trim = std::make_shared<Material>(Look{.roughness = 0.45f}, "trim");
    b.surface("trim", trim).color(IVORY);
    // Walks down from the crown to the segment that spans this distance, and interpolates along
    // it. On the coarse head, 0.031 from the axis is 76% of the way to the point at 48 degrees,
    // which gives 0.203. The extra 0.002 keeps the sign from sinking into the head.
    const auto height_at = [head = _head(is_near)](float from_axis) {
        std::size_t i = head.size() - 1;
        while (head[i - 1].x < from_axis)
            i--;
        const float share = (from_axis - head[i].x) / (head[i - 1].x - head[i].x);
        return std::lerp(head[i].y, head[i - 1].y, share) + 0.002f;
    };
    const auto sign = SeatSign::outline(seat);
    const auto count = std::uint32_t(sign.size());
    const std::uint32_t middle = b.vertex(Vec3(0, height_at(0), 0), UP);
    const std::uint32_t rings = is_near ? 6 : 1;
    for (std::uint32_t ring = 1; ring <= rings; ring++)
        for (const Vec2 point : sign) {
            // Each ring is the outline shrunk to ring / rings. The inner rings let the sign follow
            // the curve of the fine head; the coarse head is straight there, so one ring will do.
            const Vec2 place = point * 0.031f * float(ring) / float(rings);
            b.vertex({place.x, height_at(glm::length(place)), place.y}, UP);
        }
    for (std::uint32_t i = 0; i < count; i++) {
        // Point i of a ring has the index middle + 1 + (ring − 1) * count + i. The remainder joins
        // the last point to the first. All triangles below wind the same way, so their corners
        // must be reordered together or not at all.
        const std::uint32_t current = middle + 1 + i, next = middle + 1 + (i + 1) % count;
        b.triangle(middle, next, current);
        for (std::uint32_t ring = 1; ring < rings; ring++) {
            const std::uint32_t inside = (ring - 1) * count, outside = ring * count;
            b.triangle(inside + current, inside + next, outside + next);
            b.triangle(inside + current, outside + next, outside + current);
        }
    }
}

std::shared_ptr<Mesh> PawnLooks::mesh_of(int seat)
{
    return mesh("pawn " + std::to_string(seat), [seat](MeshBuilder& b) {
        // The body comes first so that the seat's colour lands on surface 0 and the trim on
        // surface 1.
        _build_body(b, false);
        _build_sign(b, seat, false);
    });
}

std::shared_ptr<Mesh> PawnLooks::portrait_of(int seat)
{
    return mesh("pawn portrait " + std::to_string(seat), [seat](MeshBuilder& b) {
        _build_body(b, true);
        _build_sign(b, seat, true);
    });
}

std::shared_ptr<Mesh> PawnLooks::portrait_body()
{
    // The name has no seat, since nothing in this mesh depends on one: the colour comes from the
    // material, and the sign is a mesh of its own.
    return mesh("pawn portrait", [](MeshBuilder& b) { _build_body(b, true); });
}

std::shared_ptr<Mesh> PawnLooks::portrait_sign_of(int seat)
{
    return mesh("pawn sign " + std::to_string(seat), [seat](MeshBuilder& b) { _build_sign(b, seat, true); });
}
