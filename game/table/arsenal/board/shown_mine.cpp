/*
 * Adds an arc of dots to a mine, one per cycle of its life up to MOST_DOTS. The number of dots is
 * fixed on construction, and `set_cycles_left` swaps the mesh for one with fewer of them lit.
 */
#include "game/table/arsenal/board/shown_mine.h"
#include "engine/world/meshes/mesh_builder.h"
#include "game/interface/theme/ink.h"
#include <glm/gtc/constants.hpp>

static constexpr int MOST_DOTS = 4;
static const Color MINE_DOT_OFF{0.22f, 0.2f, 0.3f};

/// Dots in front of the mine, on the ring around it.
static std::shared_ptr<Mesh> _dots_mesh(int count, int lit)
{
    return mesh(fmt::format("mine dots {} {}", count, lit), [=](MeshBuilder& b) {
        constexpr float FRONT = glm::half_pi<float>(), STEP = 0.5f, GAP = 0.08f;
        b.surface("dots", marks::flat());
        for (int i = 0; i < count; i++) {
            // Centres the arc on FRONT: four dots span from 1 radian before it to 1 radian after
            // it.
            const float start = FRONT + STEP * (float(count) / 2 - float(i) - 1);
            b.color(ink::DARK).at(Vec3(0)).ring(0.31f, 0.46f, start - GAP / 2, start + STEP + GAP / 2);
            // Raised by 0.01 so that it lies on top of the dark backing.
            b.color(i < lit ? Color() : MINE_DOT_OFF)
                .at({0, 0.01f, 0})
                .ring(0.34f, 0.43f, start + GAP, start + STEP - GAP);
        }
    });
}

ShownMine::ShownMine(int ring_index, int owner, int lifetime_cycles)
    : ring_index(ring_index),
      owner(owner),
      _dot_count(std::clamp(lifetime_cycles, 1, MOST_DOTS)),
      _dots(marks::add_part(*this, "Dots", _dots_mesh(_dot_count, _dot_count), {0, 0.025f, 0}))
{
    set_name(fmt::format("Mine{}", ring_index));
    set_position(marks::place_on_ring(ring_index) + UP * marks::HEIGHT_OFFSET);
}

void ShownMine::set_cycles_left(int cycles)
{
    // With 6 cycles left, all four dots are lit; the first goes out at 3.
    _dots.set_mesh(_dots_mesh(_dot_count, std::clamp(cycles, 0, _dot_count)));
}
