/*
 * Models the board, the yards, the pedestals and the table in code, without any model files. Most
 * parts are an outline with a list of brims: each brim says how far inside the outline it lies,
 * how high, how far the surface tilts there in radians, and its colour. Position, colour and
 * surface stay set in the MeshBuilder until they are changed, so the order of the helpers matters.
 * Higher parts are added before the lower ones that they cover. Heights count from the top of the
 * tiles at 0.
 */
#include "game/table/board/table/board_meshes.h"
#include "engine/world/meshes/surface_shader.h"
#include "game/interface/widgets/kit/seat_sign.h"
#include "game/ludo/rules/player_palette.h"
#include "game/table/board/table/board_root.h"
#include "game/table/board/table/prison.h"
#include <glm/gtc/constants.hpp>

using Layout = LudoBoardLayout;

static const Color WALNUT = Color::hex("#743D1C");
static const Color GOLD = Color::hex("#F3C767");
static const Color FIELD = Color::hex("#050F52");
static const Color IVORY = Color::hex("#FFDDC0");
static const Color CREAM = Color::hex("#FFEAD8");

// Works on its own copy, so the caller's outline keeps its size.
static std::vector<Vec2> _scaled(std::vector<Vec2> outline, float by)
{
    for (Vec2& point : outline)
        point *= by;
    return outline;
}

/// Ceramic with shiny edges. Flat surfaces are matt, so that their colour is clear from every side.
static std::shared_ptr<Material> _ceramic()
{
    // Made on first use and then shared by the board, yards and pedestals.
    static const auto ceramic = [] {
        // A level surface has normal.y = 1 and gets a roughness of 0.9. At 0.88, a tilt of about
        // 28 degrees, it is already down to 0.3.
        auto shader = std::make_shared<SurfaceShader>(
            "ceramic", "void surface(inout Surface s) { s.roughness = clamp(s.normal.y * 5.0 - 4.1, 0.3, 0.9); }");
        return std::make_shared<Material>(shader, Look{}, "ceramic");
    }();
    return ceramic;
}

// ---------------------------------------------------------------------------------------------------------------------

/// The glaze is lightest where the tile is thickest, and its shade differs a little between tiles.
static void _add_tile(MeshBuilder& b, Cell cell, Color color)
{
    // Tiles fill 94 percent of the pitch. The field shows through the gap that remains.
    static const auto outline = rounded_square(Layout::CELL_PITCH * 0.94f, 0.032f, 2);
    const float chance = std::sin(float(cell.x) * 12.9f + float(cell.y) * 78.2f) * 437.5f;
    // The fraction of the sine above looks random but depends only on the cell, so a tile looks
    // the same in each build. It darkens by 0 to 5 percent; cell (0, 0) gives 0 and keeps its
    // colour.
    const Color own = color.darkened(0.05f * (chance - std::floor(chance)));
    // The tile slopes from its flat top down to -0.011, the height of the field's strips, so no
    // gap opens between them.
    const Brim brims[] = {{0, -0.011f, 1.35f, painted(own.darkened(0.22f))}, {0.006f, -0.002f, 0.6f, painted(own)},
        {0.024f, 0, 0, painted(own)}};
    b.at(Layout::center_of(cell));
    add_moulded(b, outline, brims, painted(own.lightened(0.15f)));
}

static void _add_start_cell(MeshBuilder& b, int seat)
{
    const Cell cell = Layout::cell_of(seat, 0);
    _add_tile(b, cell, PlayerPalette::shared().main(seat));
    // The sign lies 0.002 above the tile, since at the same height the two surfaces would flicker.
    b.color(painted(CREAM))
        .at(Layout::center_of(cell) + Vec3(0, 0.002f, 0), {0, Layout::angle_of(seat) - 1.5707963f, 0});
    b.polygon(_scaled(SeatSign::outline(seat), 0.058f));
}

static void _add_ways(MeshBuilder& b)
{
    // Start cells are skipped here because _add_start_cell() gives them a tile in the seat's
    // colour, and two tiles in one place would collide.
    for (int i = 0; i < BoardConfig::RING_SIZE; i++)
        if (!BoardConfig::is_start_ring_index(i))
            _add_tile(b, Layout::ring_cell(i), IVORY);
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++) {
        _add_start_cell(b, seat);
        // Ends before FINISH_PROGRESS, as the middle is filled by _add_sanctuary().
        for (int step = BoardConfig::HOME_ENTRY_PROGRESS; step < BoardConfig::FINISH_PROGRESS; step++)
            _add_tile(b, Layout::cell_of(seat, step), PlayerPalette::shared().main(seat));
    }
}

/// A quarter of the middle for each seat, on the side of its yard and set in gold.
static void _add_sanctuary(MeshBuilder& b)
{
    static const auto outline = rounded_square(0.286f, 0.04f);
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++) {
        const Color color = PlayerPalette::shared().main(seat);
        const Brim brims[] = {{0, -0.006f, 1.2f, painted(color.darkened(0.25f))}, {0.006f, 0, 0.3f, painted(color)}};
        // A quarter is 0.286 wide and its middle lies 0.15 from the centre on both axes, so it
        // covers 0.007 to 0.293. That leaves a gap of 0.014 between two quarters.
        b.at(Layout::turned(seat, Layout::CENTER - Vec3(0.15f, 0, 0.15f)));
        add_moulded(b, outline, brims, painted(color));
    }
    // The gold plate reaches 0.3 from the centre and shows as a line in the gaps and around the
    // quarters. At -0.005 it lies below their tops but above their feet at -0.006.
    b.color(painted(GOLD)).at(Layout::CENTER - Vec3(0, 0.005f, 0)).polygon(rounded_square(0.6f, 0.045f));
}

/// The grain runs along each side of the frame.
static std::shared_ptr<Material> _wood()
{
    // The larger distance from the middle decides which side a point belongs to, so the grain
    // changes direction along the diagonals, like a mitred joint. The grain scales the wood's
    // colour by 0.78 to 1.08.
    auto shader = std::make_shared<SurfaceShader>("wood", R"(
void surface(inout Surface s)
{
    vec2 from_middle = s.position.xz - vec2(1.5);
    vec2 place = abs(from_middle.x) > abs(from_middle.y) ? from_middle.xy : from_middle.yx; // across and along the side
    float rings = place.x * 46.0 + s.position.y * 30.0 + 1.3 * sin(place.y * 2.1 + place.x) + 0.5 * sin(place.y * 7.0);
    float grain = 0.5 + 0.5 * sin(rings + 1.2 * sin(rings * 0.37));
    s.color *= mix(0.78, 1.08, grain * grain);
}
)");
    return std::make_shared<Material>(shader, Look{.roughness = 0.65f}, "wood");
}

static std::vector<Vec2> _board_outline()
{
    // Shared by the frame and the table, so that the hole in the table always follows the frame's
    // shape.
    return rounded_square(Layout::SIZE * Layout::CELL_PITCH + 2 * board_meshes::FRAME, 0.19f, 6);
}

static void _add_frame(MeshBuilder& b)
{
    constexpr float QUARTER = glm::half_pi<float>();
    const Color wood = painted(WALNUT);
    const auto outline = _board_outline();
    // The profile runs from the outer foot up the side, over the flat top at 0.03 and down the
    // inner side. It ends at -0.014, a little below the field's strips at -0.011, so that no slit
    // is left along the inner edge.
    const Brim brims[] = {{0.012f, -board_meshes::THICKNESS, QUARTER, wood.darkened(0.5f)},
        {0, -0.04f, QUARTER, wood.darkened(0.12f)}, {0.008f, 0.012f, 0.9f, wood}, {0.034f, 0.03f, 0.1f, wood},
        {0.088f, 0.03f, -0.1f, wood}, {0.108f, 0.018f, -0.9f, wood}, {0.116f, -0.014f, -QUARTER, wood.darkened(0.5f)}};
    b.surface("wood", _wood()).at(Layout::CENTER);
    add_moulded(b, outline, brims);
    b.surface("ceramic", _ceramic()).at(Layout::CENTER);
    // The golden line lies within the flat top, which spans 0.034 to 0.088, and 0.0012 above it so
    // that the wood doesn't show through.
    const Brim inlay[] = {{0.055f, 0.0312f, 0, painted(GOLD)}, {0.067f, 0.0312f, 0, painted(GOLD)}};
    add_moulded(b, outline, inlay);
}

/// Only the strips that are visible between tiles and yards: software rendering also spends time on hidden surfaces.
static void _add_field(MeshBuilder& b)
{
    constexpr int YARD = 6; // cells
    constexpr float LENGTH = Layout::SIZE * Layout::CELL_PITCH;
    constexpr float NARROW = 0.04f;
    constexpr float WIDE = 0.1f; // the yards' corners are rounder
    b.color(painted(FIELD));
    // One quarter of the pattern is laid out and turned for each seat.
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++) {
        const auto strip = [&](float x, float z, Vec2 size) {
            // x and z are counted in cells and scaled by the pitch here, while the height is
            // already a length.
            b.at(Layout::turned(seat, Vec3(x, -0.011f, z) * Vec3(Layout::CELL_PITCH, 1, Layout::CELL_PITCH)),
                {0, Layout::angle_of(seat), 0});
            b.sheet(size);
        };
        // These two lines run across the whole board: along its edge, and along the yards' inner
        // sides.
        for (const int line : {0, YARD})
            strip(Layout::SIZE / 2.f, float(line), {LENGTH + WIDE, WIDE});
        // The gaps between the rows of one arm, which is three cells wide.
        for (int line = 1; line < YARD; line++)
            strip(Layout::SIZE / 2.f, float(line), {3 * Layout::CELL_PITCH, NARROW});
        // The two gaps along the arm, between its three columns. They are six cells long, so their
        // middle is at half of YARD.
        for (const int line : {YARD + 1, YARD + 2})
            strip(float(line), YARD / 2.f, {NARROW, YARD * Layout::CELL_PITCH});
    }
}

static void _build_board(MeshBuilder& b)
{
    // Must come first: it ends with the ceramic surface selected, and the three helpers after it
    // rely on that.
    _add_frame(b);
    _add_ways(b);
    _add_sanctuary(b);
    // The lowest surface comes last, so that no pixel is lit twice.
    _add_field(b);
}

std::shared_ptr<Mesh> board_meshes::board()
{
    return mesh("board", _build_board);
}

// ---------------------------------------------------------------------------------------------------------------------

static constexpr Vec2 CORNERS[] = {{-1, -1}, {1, -1}, {1, 1}, {-1, 1}};

/// A shallow dish of ivory with a golden brim, where the pawns wait.
static void _add_dish(MeshBuilder& b, int seat)
{
    const auto& palette = PlayerPalette::shared();
    // The sign and the four circles lie at 0.003, just above the dish at 0.002, and therefore come
    // first.
    b.color(painted(palette.main(seat))).at({0, 0.003f, 0}, {0, -1.5707963f, 0});
    b.polygon(_scaled(SeatSign::outline(seat), 0.085f)).corners(16);
    for (const Vec2 corner : CORNERS) {
        // The circles' middles are 0.24 from the centre (0.17 on both axes). With their rings of
        // radius 0.1 they reach 0.34.
        b.color(painted(palette.main(seat).lightened(0.62f))).at({corner.x * 0.17f, 0.003f, corner.y * 0.17f});
        b.disc(0.088f).color(painted(palette.main(seat))).ring(0.088f, 0.1f);
    }
    b.at({0, 0.002f, 0});
    constexpr float RIM = board_meshes::HOME_RADIUS;
    add_glow(b, 0, RIM - 0.08f, painted(CREAM), painted(CREAM), 36);
    // The dish is really flat. Only this change from cream to darker ivory towards the rim makes
    // it look hollow.
    add_glow(b, RIM - 0.08f, RIM - 0.012f, painted(CREAM), painted(IVORY.darkened(0.2f)), 36);
    add_glow(b, RIM - 0.012f, RIM + 0.002f, painted(GOLD), painted(GOLD), 36);
}

/// Built from the top down, so that no pixel is lit twice.
static void _build_yard(MeshBuilder& b, int seat)
{
    const auto& palette = PlayerPalette::shared();
    const Color color = palette.main(seat);
    b.surface("ceramic", _ceramic());
    _add_dish(b, seat);
    // The outer corner is left to the prison.
    constexpr float FAR = BoardRoot::GAP - BoardRoot::HOME;
    // Coordinates count from the middle of the dish, which is HOME away from the yard's corner on
    // both axes. FAR and NEAR are the yard's edges, each drawn in by GAP.
    constexpr float NEAR = BoardRoot::YARD_SIZE - BoardRoot::GAP - BoardRoot::HOME;
    constexpr float NOTCH = FAR + prison::SIZE - 0.01f;
    // An L-shaped outline with six corners: the square without its corner at (FAR, FAR). The cut
    // is 0.01 smaller than the prison's size.
    const auto outline =
        rounded({{NEAR, NEAR}, {FAR, NEAR}, {FAR, NOTCH}, {NOTCH, NOTCH}, {NOTCH, FAR}, {NEAR, FAR}}, 0.08f);
    // _add_dish() left the builder 0.002 higher.
    b.at(Vec3(0));
    // A thin bright line, 0.007 wide. Its height of 0.001 puts it between the yard's surface and
    // the dish.
    const Brim inlay[] = {
        {0.03f, 0.001f, 0, painted(color.lightened(0.4f))}, {0.037f, 0.001f, 0, painted(color.lightened(0.4f))}};
    add_moulded(b, outline, inlay);
    // Like the tiles, the yard slopes down to -0.011 at its edge and meets the field's strips
    // there.
    const Brim brims[] = {{0, -0.011f, 1.35f, painted(color.darkened(0.3f))},
        {0.007f, -0.002f, 0.6f, painted(color.darkened(0.05f))}, {0.022f, 0, 0, painted(color.darkened(0.14f))}};
    add_moulded(b, outline, brims, painted(color.lightened(0.3f)));
}

std::shared_ptr<Mesh> board_meshes::yard(int seat)
{
    // The seat is part of the name, as each seat's mesh has its own colours and sign.
    return mesh("yard " + std::to_string(seat), [seat](MeshBuilder& b) { _build_yard(b, seat); });
}

std::shared_ptr<Mesh> board_meshes::pedestal(int seat)
{
    return mesh("pedestal " + std::to_string(seat), [seat](MeshBuilder& b) {
        // SanctuaryView sets the pedestal 0.006 lower than its place, so this top at 0.004 ends up
        // 0.002 below the place.
        constexpr float PLATFORM_RADIUS = 0.057f, PLATFORM_HEIGHT = 0.004f, RING_OUTER_RADIUS = 0.069f;
        const auto& palette = PlayerPalette::shared();
        b.surface("ceramic", _ceramic()).corners(16).at({0, PLATFORM_HEIGHT, 0});
        // Multiplying the two colours makes the platform darker than either, so that it stands out
        // from the light ring.
        b.color(painted(palette.dark(seat) * palette.main(seat))).disc(PLATFORM_RADIUS);
        b.color(painted(palette.light(seat))).ring(PLATFORM_RADIUS, RING_OUTER_RADIUS);
    });
}

// ---------------------------------------------------------------------------------------------------------------------

/// Blue cloth in a golden ring, on a table that ends in the dark. The board's own soft shadow is painted, so that it is
/// visible in any light.
static std::shared_ptr<Material> _night()
{
    // The cloth ends at 2.6 from the middle, where the ring covers the seam: it is solid up to
    // 0.008 on both sides and gone at 0.018. The shadow is the distance to a rounded square, moved
    // by (0.05, 0.03) to one side. It leaves 35 percent of the colour at the square's edge and
    // fades out 0.36 away from it. A bigger board needs a bigger square here, since the numbers
    // are not taken from the layout.
    auto shader = std::make_shared<SurfaceShader>("night", R"(
void surface(inout Surface s)
{
    vec2 out_of = s.position.xz - vec2(1.5);
    float far = length(out_of);
    vec3 cloth = mix(vec3(0.20, 0.30, 0.62), vec3(0.06, 0.095, 0.29), smoothstep(1.3, 3.3, far));
    vec3 night = mix(vec3(0.05, 0.075, 0.21), vec3(0.02, 0.03, 0.10), smoothstep(3.2, 6.0, far));
    float ring = smoothstep(0.018, 0.008, abs(far - 2.6));
    // The ring fades towards the screen's lower edge, where there may be text. dFdy points there, as pictures are drawn
    // upside down.
    ring *= smoothstep(0.9, 0.5, dot(out_of, normalize(dFdy(s.position.xz))) / far);
    vec3 color = mix(cloth, night, smoothstep(2.6, 2.62, far));
    color = mix(color, vec3(0.50, 0.40, 0.26), ring);
    float away = length(max(abs(out_of - vec2(0.05, 0.03)) - vec2(1.45), 0.0)) - 0.17;
    s.color = to_light(color * mix(0.35, 1.0, smoothstep(-0.03, 0.36, away)));
}
)");
    return std::make_shared<Material>(shader, Look{.shading = Shading::UNSHADED}, "night");
}

std::shared_ptr<Mesh> board_meshes::table()
{
    return mesh("table", [](MeshBuilder& b) {
        // The table lies at the height of the frame's foot and reaches 28 outwards from the
        // board's outline. Its inner edge is 0.05 inside the outline, beyond the foot at 0.012, so
        // no gap shows under the frame. The brims need no colour, as the shader computes it from
        // the position.
        b.surface("night", _night()).at({0, -board_meshes::THICKNESS, 0});
        // Leave out the area below the board: software rendering also spends time on hidden surfaces.
        const Brim brims[] = {{-28, 0, 0, {}}, {0.05f, 0, 0, {}}};
        add_moulded(b, _board_outline(), brims);
    });
}
