#include "game/table/board/table/ludo_board_layout.h"
#include <fmt/format.h>
#include <map>

/// A quarter of the ring, from the start cell of the seat to the left of the board.
static constexpr Cell QUARTER[BoardConfig::SEGMENT] = {
    {1, 6}, {2, 6}, {3, 6}, {4, 6}, {5, 6}, {6, 5}, {6, 4}, {6, 3}, {6, 2}, {6, 1}, {6, 0}, {7, 0}, {8, 0}};
/// The lane runs up the middle of the board.
static constexpr int LANE_ROW = LudoBoardLayout::SIZE / 2;

/// Seat 0 sits on the near side, the others follow clockwise.
static int _quarter_turns(int seat)
{
    return (seat + 3) & 3;
}

Cell LudoBoardLayout::cell_of(int seat, int progress)
{
    progress = std::clamp(progress, 0, BoardConfig::FINISH_PROGRESS);
    int turns = _quarter_turns(seat);
    Cell cell;
    if (progress >= BoardConfig::HOME_ENTRY_PROGRESS)
        cell = {progress - BoardConfig::HOME_ENTRY_PROGRESS + 1, LANE_ROW};
    else {
        cell = QUARTER[progress % BoardConfig::SEGMENT];
        turns += progress / BoardConfig::SEGMENT;
    }
    for (; turns % 4 > 0; turns--)
        cell = {SIZE - 1 - cell.y, cell.x};
    return cell;
}

Vec3 LudoBoardLayout::turned(int seat, Vec3 place)
{
    Vec3 out = place - CENTER;
    for (int turns = _quarter_turns(seat); turns > 0; turns--)
        out = {-out.z, out.y, out.x};
    return CENTER + out;
}

float LudoBoardLayout::angle_of(int seat)
{
    return float(_quarter_turns(seat)) * -1.5707963f;
}

std::vector<std::string> LudoBoardLayout::validate()
{
    std::vector<std::string> errors;
    std::map<int, int> places; // on the ring or in a lane, by cell
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++)
        for (int progress = 0; progress <= BoardConfig::FINISH_PROGRESS; progress++) {
            const Cell cell = cell_of(seat, progress);
            const Cell step = glm::abs(cell - cell_of(seat, std::max(progress - 1, 0)));
            const bool is_next = std::max(step.x, step.y) == std::min(progress, 1);
            const int ring_index = BoardConfig::ring_index_of(seat, progress);
            const bool is_on_ring = progress < BoardConfig::HOME_ENTRY_PROGRESS;
            const bool is_shared = !is_on_ring || cell == ring_cell(ring_index);
            const int place = is_on_ring ? ring_index : 100 * (seat + 1) + progress;
            const bool is_own = places.emplace(cell.y * SIZE + cell.x, place).first->second == place;
            if (!is_on_way(cell) || !is_next || !is_shared || !is_own)
                errors.push_back(fmt::format("siège {}, pas {} : case ({}, {})", seat, progress, cell.x, cell.y));
        }
    return errors;
}
