/*
 * Builds the prison's mesh, a stone rim around a sunken floor with an iron cage on top, and works
 * out where captives stand in it and how large they are. Mesh and placement share PIT and DEPTH,
 * so the captives stay on the floor when these change.
 */
#include "game/table/board/table/prison.h"
#include "game/table/board/table/glaze.h"
#include <glm/gtc/constants.hpp>
#include <glm/gtc/matrix_transform.hpp>

static const Color IRON = Color::hex("#2C3152");
static const Color STONE = Color::hex("#B4ABC6");
static const Color STRAW = Color::hex("#E3CFA6");

// The 0.08 is twice the inset of the last brim in _build(), and the two must change together.
static constexpr float PIT = prison::SIZE - 0.08f;
static constexpr float DEPTH = 0.1f;
static constexpr float CAGE_HEIGHT = 0.125f;

/// Bars on all four sides and over the top, a third of the way apart.
static void _add_cage(MeshBuilder& b)
{
    constexpr float QUARTER = glm::half_pi<float>();
    constexpr float REACH = PIT / 2 + 0.008f;
    // A bar is upright and centred on its place; across() tips it over to lie along x.
    const auto bar = [&b](const Mat4& place, float length, float radius) {
        b.at(place).turned({{radius, -length / 2}, {radius, length / 2}});
    };
    const auto across = [&](const Mat4& side, float z, float radius) {
        const Mat4 place = glm::translate(side, Vec3(0, CAGE_HEIGHT, z));
        bar(glm::rotate(place, QUARTER, Vec3(0, 0, 1)), 2 * (REACH + radius), radius);
    };
    b.color(painted(IRON)).corners(4);
    for (const float z : {-REACH / 3, REACH / 3})
        across(Mat4(1), z, 0.011f);
    for (int i = 0; i < 4; i++) {
        const Mat4 side = glm::rotate(Mat4(1), QUARTER * float(i), UP);
        across(side, REACH, 0.014f);
        // The corner at +REACH is left out, because the next side's bar at -REACH stands there.
        for (const float x : {-REACH, -REACH / 3, REACH / 3})
            bar(glm::translate(side, Vec3(x, CAGE_HEIGHT / 2, REACH)), CAGE_HEIGHT, 0.011f);
    }
}

static void _build(MeshBuilder& b)
{
    b.surface("prison", std::make_shared<Material>(Look{.roughness = 0.6f}, "prison"));
    const Color shade = painted(STONE.darkened(0.4f));
    // The brims climb the outside, cross the rim and drop to the floor; a negative lean faces the
    // pit.
    const Brim brims[] = {{0, -0.011f, 1.5f, shade}, {0.005f, 0.014f, 0.7f, painted(STONE)},
        {0.039f, 0.014f, -0.4f, painted(STONE.lightened(0.2f))}, {0.04f, -DEPTH, -1.5f, shade}};
    add_moulded(b, rounded_square(prison::SIZE, 0.05f, 2), brims, painted(STRAW));
    _add_cage(b);
}

std::shared_ptr<Mesh> prison::mesh()
{
    // Without the leading colons the name would find prison::mesh() itself, which takes no
    // arguments.
    return ::mesh("prison", _build);
}

static int _columns(int count)
{
    return int(std::ceil(std::sqrt(float(count))));
}

// Rows follow x, and an incomplete last row is centred along z. Slot 4 of 5 has 3 columns and 2
// rows, shares its row with one other, and stands at (0.0825, -0.1, 0.055). `count` must be at
// least 1, as the columns are divided by.
Vec3 prison::place_of(int slot, int count)
{
    const int columns = _columns(count);
    const int rows = (count + columns - 1) / columns;
    const int row = slot / columns;
    const int beside = std::min(columns, count - row * columns);
    const auto along = [](int place, int places) { return (float(place) + 0.5f - float(places) / 2); };
    return {along(row, rows) * PIT / float(rows), -DEPTH, along(slot % columns, beside) * PIT / float(columns)};
}

float prison::pawn_size(int count)
{
    constexpr float ROOM = 0.15f; // for a pawn in full size
    // There are never more rows than columns, so the columns set the limit: 4 captives keep full
    // size, 5 shrink to 0.11 / 0.15, about 0.73.
    return std::min(1.f, PIT / float(_columns(count)) / ROOM);
}
