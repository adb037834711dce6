/*
 * Generates the meshes of the board, the yards, the pedestals and the table. Each public function
 * passes a build function to mesh() under a name, which includes the seat where the shape depends
 * on it. Seat colours go through painted() first, to make up for the tone curve of the picture.
 * Flat pieces lie in thin layers, a few thousandths apart, and are added from the top down.
 */
#include "game/board/table/board_meshes.h"
#include "engine/world/surface_shader.h"
#include "game/board/table/board_root.h"
#include "game/board/table/seat_signs.h"
#include "game/rules/player_palette.h"
#include <glm/gtc/constants.hpp>

using Layout = LudoBoardLayout;

static const Color WOOD = Color::hex("#8C5631");
static const Color BRASS = Color::hex("#F2C66A");
static const Color FIELD = Color::hex("#141D42");
static const Color IVORY = Color::hex("#F6EAD0");

static constexpr float FRAME = 0.12f;

std::vector<Vec2> rounded_square(float size, float radius, int steps)
{
    std::vector<Vec2> outline;
    // The distance from the middle to the centres of the corner arcs; radius must not exceed half
    // of size. With steps of at least 1, the outline has 4 * (steps + 1) points, 16 for three
    // steps, and the straight sides arise between one arc's end and the next one's start.
    const float reach = size / 2 - radius;
    for (int corner = 0; corner < 4; corner++)
        for (int i = 0; i <= steps; i++) {
            const float angle = glm::half_pi<float>() * (float(corner) + float(i) / float(steps));
            const Vec2 middle(corner == 0 || corner == 3 ? reach : -reach, corner < 2 ? reach : -reach);
            outline.push_back(middle + Vec2(std::cos(angle), std::sin(angle)) * radius);
        }
    return outline;
}

void add_glow(MeshBuilder& b, float inner, float outer, Color from, Color to, int corners)
{
    std::uint32_t before = 0;
    // Runs one past the last corner and repeats the first pair at the full turn, so the ring
    // closes without wrapping any index.
    for (int i = 0; i <= corners; i++) {
        const float angle = glm::two_pi<float>() * float(i) / float(corners);
        const Vec3 way(std::cos(angle), 0, -std::sin(angle));
        const std::uint32_t near = b.color(from).vertex(way * inner, UP);
        const std::uint32_t far = b.color(to).vertex(way * outer, UP);
        // The outer vertex directly follows its inner one, so before + 1 is the outer vertex of
        // the previous pair.
        if (i > 0)
            b.triangle(before, before + 1, far).triangle(before, far, near);
        before = near;
    }
}

static std::vector<Vec2> _scaled(std::vector<Vec2> outline, float by)
{
    for (Vec2& point : outline)
        point *= by;
    return outline;
}

/// The way back through the film that takes the picture: light fades out softly there.
Color painted(Color color)
{
    // Solves the tone curve (2.51x² + 0.03x) / (2.43x² + 0.59x + 0.14) = light for x, as the
    // positive root of a quadratic. Squaring and the last square root stand in for the conversion
    // to linear light and back. A channel of 0.5 becomes about 0.41. The cap at 0.9 tames the
    // steep end: 1 becomes about 1.33, where it would be about 2.69 without it.
    const auto back = [](float shown) {
        const float light = std::min(shown * shown, 0.9f);
        const float a = 2.51f - 2.43f * light;
        const float b = 0.59f * light - 0.03f;
        return std::sqrt((b + std::sqrt(b * b + 4 * a * 0.14f * light)) / (2 * a));
    };
    return {back(color.r), back(color.g), back(color.b), color.a};
}

static Color _glaze(int seat)
{
    return painted(PlayerPalette::shared().main(seat));
}

// ---------------------------------------------------------------------------------------------------------------------

static void _add_tile(MeshBuilder& b, Cell cell, Color color)
{
    // The tile is 7% smaller than the pitch, which leaves a joint between neighbours.
    static const auto outline = rounded_square(Layout::PITCH * 0.93f, 0.028f, 2);
    b.color(color).at(Layout::center_of(cell)).polygon(outline, 0.008f, {}, 0.008f);
}

static void _add_start_cell(MeshBuilder& b, int seat)
{
    const Cell cell = Layout::cell_of(seat, 0);
    _add_tile(b, cell, _glaze(seat));
    // The sign lies 0.002 above its tile and is turned along with the seat.
    b.color(IVORY).at(Layout::center_of(cell) + Vec3(0, 0.002f, 0), {0, Layout::angle_of(seat) - 1.5707963f, 0});
    b.polygon(_scaled(seat_sign(seat), 0.055f));
}

static void _add_ways(MeshBuilder& b)
{
    // Start cells are left to _add_start_cell, or two tiles would lie in the same place.
    for (int i = 0; i < BoardConfig::RING_SIZE; i++)
        if (!BoardConfig::is_start_ring_index(i))
            _add_tile(b, Layout::ring_cell(i), IVORY);
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++) {
        _add_start_cell(b, seat);
        // FINISH_PROGRESS itself gets no tile of the lane.
        for (int step = BoardConfig::HOME_ENTRY_PROGRESS; step < BoardConfig::FINISH_PROGRESS; step++)
            _add_tile(b, Layout::cell_of(seat, step), _glaze(seat));
    }
}

/// A quarter of the middle for each seat, on the side of its yard.
static void _add_sanctuary(MeshBuilder& b)
{
    static const auto outline = rounded_square(0.292f, 0.04f);
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++) {
        // The place is given once, for the seat that needs no turning, and turned() carries it
        // round to the others. The middles are 0.3 apart and the squares 0.292 wide, so 0.008
        // stays open between them.
        const Vec3 middle = Layout::turned(seat, Layout::CENTER - Vec3(0.15f, 0, 0.15f));
        b.color(_glaze(seat)).at(middle).polygon(outline, 0.01f, {}, 0.01f);
    }
}

/// The grain runs along each side of the frame.
static std::shared_ptr<Material> _wood()
{
    // way.x is the distance from the middle across a side of the frame, way.y the position along
    // it. The rings change fast with the first and slowly with the second, which draws the lines
    // along the side.
    auto shader = std::make_shared<SurfaceShader>("wood", R"(
void surface(inout Surface s)
{
    vec2 out_of = s.position.xz - vec2(1.5);
    vec2 way = abs(out_of.x) > abs(out_of.y) ? out_of.xy : out_of.yx;
    float rings = way.x * 46.0 + s.position.y * 30.0 + 1.3 * sin(way.y * 2.1 + way.x) + 0.5 * sin(way.y * 7.0);
    float grain = 0.5 + 0.5 * sin(rings + 1.2 * sin(rings * 0.37));
    s.color *= mix(0.74, 1.1, grain * grain);
}
)");
    return std::make_shared<Material>(shader, Look{.roughness = 0.75f}, "wood");
}

static void _build_board(MeshBuilder& b)
{
    const float inner = Layout::SIZE * Layout::PITCH + 0.03f;
    b.surface("wood", _wood()).color(painted(WOOD));
    b.at(Layout::CENTER + Vec3(0, 0.03f, 0));
    // The second outline is a hole: the wood is only the frame, and the field shows inside it.
    b.polygon(rounded_square(inner + 2 * FRAME, 0.17f, 6), board_meshes::THICKNESS + 0.03f,
        std::vector<std::vector<Vec2>>{rounded_square(inner, 0.05f, 3)}, 0.022f);
    b.surface("glaze", std::make_shared<Material>(Look{.roughness = 0.85f}));
    // A strip 0.012 wide along the middle of the frame's width, 0.0015 above the wood so that the
    // two don't flicker.
    b.color(painted(BRASS)).at(Layout::CENTER + Vec3(0, 0.0315f, 0));
    b.polygon(rounded_square(inner + FRAME + 0.012f, 0.1f, 6), 0,
        std::vector<std::vector<Vec2>>{rounded_square(inner + FRAME - 0.012f, 0.088f, 6)});
    _add_ways(b);
    _add_sanctuary(b);
    // What lies beneath comes last, so that no pixel is lit twice.
    b.color(painted(FIELD)).at(Layout::CENTER - Vec3(0, 0.008f, 0)).sheet(Vec2(inner));
}

std::shared_ptr<Mesh> board_meshes::board()
{
    return mesh("board", _build_board);
}

// ---------------------------------------------------------------------------------------------------------------------

/// From the top down, so that no pixel is lit twice.
static void _build_yard(MeshBuilder& b, int seat)
{
    const auto& palette = PlayerPalette::shared();
    const Color deep = painted(palette.main(seat).darkened(0.2f));
    b.surface("glaze", std::make_shared<Material>(Look{.roughness = 0.85f}));
    // corners(18) comes after the sign, for the round shapes in the loop below.
    b.color(_glaze(seat)).at({0, 0.002f, 0}, {0, -1.5707963f, 0}).polygon(_scaled(seat_sign(seat), 0.095f)).corners(18);
    for (const Vec2 corner : {Vec2(-1, -1), {1, -1}, {1, 1}, {-1, 1}}) {
        const Vec3 place(corner.x * 0.17f, 0.002f, corner.y * 0.17f);
        b.color(painted(palette.light(seat).lightened(0.25f))).at(place).disc(0.078f);
        // The ring has no at() of its own: it stays at the place of the disc before it and begins
        // where that ends.
        b.color(_glaze(seat)).ring(0.078f, 0.092f);
        // Three small discs in each corner of the yard. The nearest begin about 0.508 from the
        // middle, outside the large ring that ends at 0.455, so they can share its height of
        // 0.001.
        for (const Vec2 spot : {Vec2(0.488f, 0.488f), {0.488f, 0.303f}, {0.303f, 0.488f}})
            b.color(deep).at({corner.x * spot.x, 0.001f, corner.y * spot.y}).disc(0.066f);
    }
    b.corners(44).color(IVORY).at({0, 0.001f, 0}).disc(0.425f);
    b.color(deep).ring(0.425f, 0.455f);
    b.color(_glaze(seat)).at({0, 0, 0});
    b.polygon(rounded_square(BoardRoot::YARD_SIZE - 0.03f, 0.09f, 4), 0.01f, {}, 0.01f);
}

std::shared_ptr<Mesh> board_meshes::yard(int seat)
{
    return mesh("yard " + std::to_string(seat), [seat](MeshBuilder& b) { _build_yard(b, seat); });
}

std::shared_ptr<Mesh> board_meshes::pedestal(int seat)
{
    return mesh("pedestal " + std::to_string(seat), [seat](MeshBuilder& b) {
        const auto& palette = PlayerPalette::shared();
        b.surface("glaze", std::make_shared<Material>(Look{.roughness = 0.85f})).corners(16);
        // Fills the hollow inside the rim; at 0.056 it reaches a little past the rim's inner edge
        // at 0.055, which leaves no gap.
        b.color(painted(palette.dark(seat))).at({0, 0.003f, 0}).disc(0.056f);
        b.color(painted(palette.light(seat))).at({0, 0, 0});
        b.turned({{0.07f, 0}, {0.067f, 0.009f}, {0.057f, 0.009f}, {0.055f, 0.003f}});
    });
}

// ---------------------------------------------------------------------------------------------------------------------

/// The board's own soft shadow is painted, so that it is there whatever the light.
static std::shared_ptr<Material> _night()
{
    // away is the distance from a rounded square that reaches 1.61 from the middle. Straight out
    // from a side, the shadow is deepest up to 1.59 and gone at 1.95.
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
    return mesh("table",
        [](MeshBuilder& b) { b.surface("night", _night()).at({0, -board_meshes::THICKNESS, 0}).sheet(Vec2(60)); });
}
