/*
 * Builds the marker of a mine on the ring, with a row of flat dots that shows how many cycles it
 * has left. The constructor fixes the length of the row, and later updates only change how many
 * dots are lit.
 */
#include "game/arsenal/board/shown_mine.h"
#include "engine/world/meshes/mesh_builder.h"

static constexpr int MOST_DOTS = 4;
static const Color MINE_DOT_OFF{0.22f, 0.2f, 0.3f};

static std::shared_ptr<Mesh> _dots_mesh(int count, int lit)
{
    return mesh(fmt::format("mine dots {} {}", count, lit), [=](MeshBuilder& b) {
        b.surface("dots", marks::flat()).corners(10);
        // The row is centred on x = 0: three dots stand at -0.16, 0 and 0.16.
        for (int i = 0; i < count; i++) {
            b.at({(float(i) - float(count - 1) / 2) * 0.16f, 0.02f, 0}).color(marks::INK).disc(0.075f);
            b.at({(float(i) - float(count - 1) / 2) * 0.16f, 0.03f, 0}).color(i < lit ? Color() : MINE_DOT_OFF);
            b.disc(0.055f);
        }
    });
}

ShownMine::ShownMine(int ring_index, int owner, int lifetime_cycles)
    : ring_index(ring_index),
      owner(owner),
      _dot_count(std::clamp(lifetime_cycles, 1, MOST_DOTS)),
      _dots(marks::add_part(*this, "Dots", _dots_mesh(_dot_count, _dot_count), {0, 0.02f, 0.37f}))
{
    set_name(fmt::format("Mine{}", ring_index));
    set_position(marks::place_on_ring(ring_index) + UP * marks::HEIGHT_OFFSET);
}

void ShownMine::set_cycles_left(int cycles)
{
    _dots.set_mesh(_dots_mesh(_dot_count, std::clamp(cycles, 0, _dot_count)));
}
