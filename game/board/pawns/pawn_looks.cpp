#include "game/board/pawns/pawn_looks.h"
#include "engine/world/mesh_builder.h"
#include "game/board/table/board_meshes.h"
#include "game/board/table/seat_signs.h"
#include "game/rules/player_palette.h"

static const Color INK = Color::hex("#2A1D2E");
static const Color IVORY = Color::hex("#FFF6E3");

PawnLooks::PawnLooks() : _outline(::outline_material(INK, 0.0045f))
{
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++)
        _materials[std::size_t(seat)] =
            std::make_shared<Material>(Look{.color = painted(PlayerPalette::shared().main(seat)), .roughness = 0.26f},
                "pawn " + std::to_string(seat));
}

/// A stout little fellow who looks along −z.
static void _build_pawn(MeshBuilder& b, int seat)
{
    constexpr float HEAD = 0.054f;
    constexpr float MIDDLE = 0.142f;
    b.surface("seat").corners(20).turned(
        {{0, 0}, {0.062f, 0}, {0.068f, 0.009f}, {0.067f, 0.024f}, {0.056f, 0.05f}, {0.045f, 0.08f}, {0.037f, 0.1f}});
    b.at({0, MIDDLE, 0}).corners(18).sphere(HEAD);

    static const auto trim = std::make_shared<Material>(Look{.roughness = 0.45f});
    b.surface("trim", trim).color(IVORY).at({0, 0, 0}).corners(18);
    b.turned({{0.04f, 0.084f}, {0.053f, 0.09f}, {0.051f, 0.1f}, {0.036f, 0.104f}});
    // The sign lies on a cap, so that it reads from above.
    const float edge = 0.036f;
    const float brim = MIDDLE + std::sqrt(HEAD * HEAD - edge * edge);
    b.turned({{edge + 0.001f, brim - 0.003f}, {edge, brim + 0.005f}, {edge * 0.9f, brim + 0.008f}, {0, brim + 0.008f}});
    auto sign = seat_sign(seat);
    for (Vec2& point : sign)
        point *= 0.027f;
    b.color(painted(PlayerPalette::shared().main(seat).darkened(0.12f))).at({0, brim + 0.0092f, 0}).polygon(sign);
    b.color(INK).corners(8);
    for (const float side : {-1.f, 1.f})
        b.at({side * 0.0195f, MIDDLE + 0.006f, -0.0495f}, Vec3(0), {0.8f, 1.25f, 0.5f}).sphere(0.0088f);
}

std::shared_ptr<Mesh> PawnLooks::mesh_of(int seat)
{
    return mesh("pawn " + std::to_string(seat), [seat](MeshBuilder& b) { _build_pawn(b, seat); });
}
