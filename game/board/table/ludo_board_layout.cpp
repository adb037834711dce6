#include "game/board/table/ludo_board_layout.h"

/// A quarter of the ring, from the start cell of whoever sits to the left of the board.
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
