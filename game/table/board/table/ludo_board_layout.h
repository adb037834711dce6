#pragma once
#include "engine/world/space.h"
#include "game/ludo/rules/board_config.h"
#include <glm/vec2.hpp>

/// Column and row of the board, from its far left corner.
using Cell = glm::ivec2;

/// Where the ring and the lanes lie, on a board of 15 by 15 cells. Its corner is at the origin, and its cells' tops are
/// at height 0.
struct LudoBoardLayout {
    static constexpr int SIZE = 15;
    static constexpr float CELL_PITCH = 0.2f; ///< width of a cell, in world units
    static constexpr Vec3 CENTER{SIZE * CELL_PITCH / 2, 0, SIZE* CELL_PITCH / 2};

    /// Returns the cell that a seat's pawn reaches after this many steps: along the ring, up its lane, and with the
    /// last step onto the finish.
    static Cell cell_of(int seat, int progress);
    static Cell ring_cell(int ring_index)
    {
        return cell_of(ring_index / BoardConfig::SEGMENT, ring_index % BoardConfig::SEGMENT);
    }

    static constexpr Vec3 center_of(Cell cell)
    {
        return {(float(cell.x) + 0.5f) * CELL_PITCH, 0, (float(cell.y) + 0.5f) * CELL_PITCH};
    }
    static Cell cell_at(Vec3 place) { return {std::floor(place.x / CELL_PITCH), std::floor(place.z / CELL_PITCH)}; }
    static constexpr bool is_on_board(Vec3 place)
    {
        return std::min(place.x, place.z) > 0 && std::max(place.x, place.z) < SIZE * CELL_PITCH;
    }
    /// True for the cells on which pawns move: those of the ring, the lanes and the finish.
    static constexpr bool is_on_way(Cell cell)
    {
        const auto is_middle = [](int place) { return place >= SIZE / 2 - 1 && place <= SIZE / 2 + 1; };
        if (is_middle(cell.x) && is_middle(cell.y))
            return (cell.x == SIZE / 2) != (cell.y == SIZE / 2);
        return cell.x >= 0 && cell.x < SIZE && cell.y >= 0 && cell.y < SIZE && (is_middle(cell.x) || is_middle(cell.y));
    }
    /// All seats have the same quarter of the board, each turned from the one before. Returns where a place in the far
    /// left quarter lies in the seat's own.
    static Vec3 turned(int seat, Vec3 place);
    /// Returns the same turn as an angle about the vertical axis, in radians.
    static float angle_of(int seat);

    /// Returns the steps that leave the track, skip a cell, or end on a cell of another step. Empty if all is well.
    static std::vector<std::string> validate();
};
