#include "game/board/pawns/pawn_looks.h"
#include "engine/world/mesh_builder.h"
#include "game/board/table/board_meshes.h"
#include "game/board/table/seat_signs.h"
#include "game/rules/player_palette.h"
#include <glm/trigonometric.hpp>

static const Color INK = Color::hex("#2A1D2E");
static const Color IVORY = Color::hex("#FFF6E3");

PawnLooks::PawnLooks() : _outline(::outline_material(INK, 0.0045f))
{
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++)
        _materials[std::size_t(seat)] =
            std::make_shared<Material>(Look{.color = painted(PlayerPalette::shared().main(seat)), .roughness = 0.26f},
                "pawn " + std::to_string(seat));
}

/// A stout little fellow who looks along −z. There are sixteen of him in every picture, so what nobody sees is left
/// out.
static void _build_pawn(MeshBuilder& b, int seat)
{
    constexpr float HEAD = 0.054f;
    constexpr float MIDDLE = 0.142f;
    constexpr float CAP = 0.036f;
    const auto at_head = [&](float degrees) {
        const float angle = glm::radians(degrees);
        return Vec2(std::cos(angle) * HEAD, MIDDLE + std::sin(angle) * HEAD);
    };
    b.surface("seat").corners(15);
    b.turned({{0.063f, 0}, {0.068f, 0.01f}, {0.066f, 0.026f}, {0.049f, 0.062f}, {0.04f, 0.09f}});
    b.turned({at_head(-48), at_head(-20), at_head(6), at_head(30), at_head(50)});

    static const auto trim = std::make_shared<Material>(Look{.roughness = 0.45f});
    b.surface("trim", trim).color(IVORY).turned({{0.04f, 0.085f}, {0.052f, 0.093f}, {0.04f, 0.104f}});
    // The sign lies on a cap, so that it reads from above.
    const float brim = at_head(48).y;
    b.turned({{CAP + 0.001f, brim - 0.003f}, {CAP * 0.92f, brim + 0.008f}, {0, brim + 0.008f}});
    auto sign = seat_sign(seat);
    for (Vec2& point : sign)
        point *= 0.027f;
    b.color(painted(PlayerPalette::shared().main(seat).darkened(0.12f))).at({0, brim + 0.0092f, 0}).polygon(sign);
    b.color(INK).corners(8);
    for (const float side : {-1.f, 1.f})
        b.at({side * 0.019f, MIDDLE + 0.006f, -0.0515f}, {-1.45f, side * -0.36f, 0}, {0.0068f, 1, 0.0112f}).disc(1);
}

std::shared_ptr<Mesh> PawnLooks::mesh_of(int seat)
{
    return mesh("pawn " + std::to_string(seat), [seat](MeshBuilder& b) { _build_pawn(b, seat); });
}
