#pragma once
#include "game/table/board/hand/drag_source.h"
#include "game/table/board/table/ludo_board_layout.h"

/// A landing on the board.
struct DragDestination : DragOffer {
    Vec3 world{0};
    std::optional<Cell> cell; ///< empty for a place in a yard

    /// True if other pawns stand there, which are captured or joined.
    bool is_occupied() const { return captures || forms_barrier; }
};
using DragDestinations = std::vector<DragDestination>;
