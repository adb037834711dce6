#include "game/board/pawns/pawn_looks.h"
#include "engine/world/mesh_builder.h"
#include "game/board/table/seat_signs.h"
#include "game/rules/player_palette.h"

static const Color INK = Color::hex("#2A1D2E");
static const Color IVORY = Color::hex("#FFF6E3");

PawnLooks::PawnLooks() : _outline(::outline_material(INK, 0.0045f))
{
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++)
        _materials[std::size_t(seat)] = std::make_shared<Material>(
            Look{.color = PlayerPalette::shared().main(seat), .roughness = 0.26f}, "pawn " + std::to_string(seat));
}

/// A stout little fellow who looks along −z.
static void _build_pawn(MeshBuilder& b, int seat)
{
    constexpr float HEAD = 0.047f;
    const Vec3 head(0, 0.142f, 0);
    b.surface("seat").corners(20).turned(
        {{0, 0}, {0.064f, 0}, {0.07f, 0.01f}, {0.068f, 0.026f}, {0.052f, 0.056f}, {0.038f, 0.092f}, {0.03f, 0.112f}});
    b.at(head).corners(18).sphere(HEAD);

    static const auto trim = std::make_shared<Material>(Look{.roughness = 0.5f});
    b.surface("trim", trim).color(IVORY).at({0, 0, 0}).corners(18);
    b.turned({{0.034f, 0.094f}, {0.045f, 0.099f}, {0.043f, 0.107f}, {0.03f, 0.11f}});
    // The sign lies on a cap, so that it reads from above.
    b.at({0, 0, 0}).turned({{0.031f, 0.1775f}, {0.03f, 0.1865f}, {0, 0.1885f}});
    auto sign = seat_sign(seat);
    for (Vec2& point : sign)
        point *= 0.021f;
    b.color(PlayerPalette::shared().dark(seat)).at({0, 0.1895f, 0}).polygon(sign);
    b.color(INK).corners(8);
    for (const float side : {-1.f, 1.f})
        b.at({side * 0.0175f, 0.147f, -0.0425f}, Vec3(0), {0.75f, 1.15f, 0.5f}).sphere(0.0085f);
}

std::shared_ptr<Mesh> PawnLooks::mesh_of(int seat)
{
    return mesh("pawn " + std::to_string(seat), [seat](MeshBuilder& b) { _build_pawn(b, seat); });
}
