#include "game/board/table/board_meshes.h"
#include "engine/world/surface_shader.h"
#include "game/board/table/board_root.h"
#include "game/board/table/seat_signs.h"
#include "game/rules/player_palette.h"
#include <glm/gtc/constants.hpp>

using Layout = LudoBoardLayout;

static const Color WOOD = Color::hex("#8A5A36");
static const Color FIELD = Color::hex("#1F2C55");
static const Color IVORY = Color::hex("#F6EAD0");
static const Color PIT = Color::hex("#2A2436");

static constexpr float FRAME = 0.12f;
static constexpr float DEPTH = 0.16f;

std::vector<Vec2> rounded_square(float size, float radius, int steps)
{
    std::vector<Vec2> outline;
    const float reach = size / 2 - radius;
    for (int corner = 0; corner < 4; corner++)
        for (int i = 0; i <= steps; i++) {
            const float angle = glm::half_pi<float>() * (float(corner) + float(i) / float(steps));
            const Vec2 middle(corner == 0 || corner == 3 ? reach : -reach, corner < 2 ? reach : -reach);
            outline.push_back(middle + Vec2(std::cos(angle), std::sin(angle)) * radius);
        }
    return outline;
}

static std::vector<Vec2> _scaled(std::vector<Vec2> outline, float by)
{
    for (Vec2& point : outline)
        point *= by;
    return outline;
}

/// Colours of the palette are meant for the screen; under the warm light the board needs them a little deeper.
static Color _glaze(int seat)
{
    return PlayerPalette::shared().main(seat).darkened(0.06f);
}

// ---------------------------------------------------------------------------------------------------------------------

static void _add_tile(MeshBuilder& b, Cell cell, Color color)
{
    static const auto outline = rounded_square(Layout::PITCH * 0.93f, 0.028f, 2);
    b.color(color).at(Layout::center_of(cell)).polygon(outline, 0.008f, {}, 0.008f);
}

static void _add_start_cell(MeshBuilder& b, int seat)
{
    const Cell cell = Layout::cell_of(seat, 0);
    _add_tile(b, cell, _glaze(seat));
    b.color(IVORY).at(Layout::center_of(cell) + Vec3(0, 0.002f, 0), {0, Layout::angle_of(seat) - 1.5707963f, 0});
    b.polygon(_scaled(seat_sign(seat), 0.055f));
}

static void _add_ways(MeshBuilder& b)
{
    for (int i = 0; i < BoardConfig::RING_SIZE; i++)
        if (!BoardConfig::is_start_ring_index(i))
            _add_tile(b, Layout::ring_cell(i), IVORY);
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++) {
        _add_start_cell(b, seat);
        for (int step = BoardConfig::HOME_ENTRY_PROGRESS; step < BoardConfig::FINISH_PROGRESS; step++)
            _add_tile(b, Layout::cell_of(seat, step), _glaze(seat));
    }
}

/// A quarter of the middle for each seat, on the side of its yard.
static void _add_sanctuary(MeshBuilder& b)
{
    static const auto outline = rounded_square(0.292f, 0.04f);
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++) {
        const Vec3 middle = Layout::turned(seat, Layout::CENTER - Vec3(0.15f, 0, 0.15f));
        b.color(_glaze(seat)).at(middle).polygon(outline, 0.01f, {}, 0.01f);
    }
}

static void _build_board(MeshBuilder& b)
{
    const float inner = Layout::SIZE * Layout::PITCH + 0.03f;
    b.surface("wood", std::make_shared<Material>(Look{.roughness = 0.62f})).color(WOOD);
    b.at(Layout::CENTER + Vec3(0, 0.03f, 0));
    b.polygon(rounded_square(inner + 2 * FRAME, 0.17f, 6), DEPTH + 0.03f,
        std::vector<std::vector<Vec2>>{rounded_square(inner, 0.05f, 3)}, 0.022f);
    b.surface("glaze", std::make_shared<Material>(Look{.roughness = 0.34f})).color(FIELD);
    b.at(Layout::CENTER - Vec3(0, 0.008f, 0)).sheet(Vec2(inner));
    _add_ways(b);
    _add_sanctuary(b);
}

std::shared_ptr<Mesh> board_meshes::board()
{
    return mesh("board", _build_board);
}

// ---------------------------------------------------------------------------------------------------------------------

static void _build_yard(MeshBuilder& b, int seat)
{
    const auto& palette = PlayerPalette::shared();
    b.surface("glaze", std::make_shared<Material>(Look{.roughness = 0.3f}));
    b.color(_glaze(seat))
        .at({0, 0, 0})
        .polygon(rounded_square(BoardRoot::YARD_SIZE - 0.03f, 0.09f, 4), 0.01f, {}, 0.01f);
    b.color(palette.dark(seat)).at({0, 0.001f, 0}).ring(0.44f, 0.462f);
    b.color(IVORY).disc(0.44f);
    b.color(_glaze(seat)).at({0, 0.002f, 0}, {0, 0.7853982f, 0}).polygon(_scaled(seat_sign(seat), 0.095f));
    for (const Vec2 corner : {Vec2(-1, -1), {1, -1}, {1, 1}, {-1, 1}}) {
        const Vec3 place(corner.x * 0.17f, 0.002f, corner.y * 0.17f);
        b.color(palette.light(seat)).at(place).disc(0.078f);
        b.color(_glaze(seat)).ring(0.078f, 0.094f);
        for (const Vec2 spot : {Vec2(0.488f, 0.488f), {0.488f, 0.303f}, {0.303f, 0.488f}})
            b.color(palette.dark(seat).mixed(PIT, 0.45f))
                .at({corner.x * spot.x, 0.001f, corner.y * spot.y})
                .disc(0.072f);
    }
}

std::shared_ptr<Mesh> board_meshes::yard(int seat)
{
    return mesh("yard " + std::to_string(seat), [seat](MeshBuilder& b) { _build_yard(b, seat); });
}

std::shared_ptr<Mesh> board_meshes::pedestal(int seat)
{
    return mesh("pedestal " + std::to_string(seat), [seat](MeshBuilder& b) {
        const auto& palette = PlayerPalette::shared();
        b.surface("glaze", std::make_shared<Material>(Look{.roughness = 0.45f})).corners(20);
        b.color(palette.dark(seat)).disc(0.056f);
        b.color(palette.light(seat)).turned({{0.07f, -0.004f}, {0.066f, 0.006f}, {0.056f, 0.006f}, {0.054f, 0}});
    });
}

// ---------------------------------------------------------------------------------------------------------------------

/// The board's own soft shadow is painted, so that it is there whatever the light.
static std::shared_ptr<Material> _night()
{
    auto shader = std::make_shared<SurfaceShader>("night", R"(
void surface(inout Surface s)
{
    vec2 out_of = s.position.xz - vec2(1.5);
    float far = length(out_of);
    vec3 night = mix(vec3(0.115, 0.155, 0.33), vec3(0.035, 0.05, 0.135), smoothstep(1.6, 7.0, far));
    vec3 warm = vec3(0.50, 0.30, 0.19) * pow(smoothstep(4.2, 1.2, far), 1.6);
    vec2 edge = abs(out_of) - vec2(1.45);
    float away = length(max(edge, 0.0)) - 0.16;
    float shadow = mix(0.42, 1.0, smoothstep(-0.02, 0.34, away));
    s.color = to_light((night + warm * 0.55) * shadow);
}
)");
    return std::make_shared<Material>(shader, Look{.shading = Shading::UNSHADED}, "night");
}

std::shared_ptr<Mesh> board_meshes::table()
{
    return mesh("table", [](MeshBuilder& b) { b.surface("night", _night()).at({0, -DEPTH, 0}).sheet(Vec2(60)); });
}
