#pragma once
#include "game/interface/theme/ink.h"
#include "game/table/arsenal/hud/veil.h"

// Shared by all marks that are drawn over the board.

namespace target_colors {
inline constexpr Color REV_VIOLET{0.545f, 0.361f, 1}; ///< for the path of a pawn that moves backwards
inline constexpr Color CAPTURE_PINK = ink::PINK; ///< for cells where a pawn would capture another
inline constexpr Color BAD_RED = ink::ALERT; ///< for a cell where the item can't go
inline constexpr Color FROST{0.64f, 0.89f, 1}; ///< for frozen pawns
}

inline Vec2 center_of(const Quad& quad)
{
    return (quad[0] + quad[1] + quad[2] + quad[3]) * 0.25f;
}
/// Of the bounding rectangle.
inline Vec2 size_of(const Quad& quad)
{
    return glm::max(glm::max(quad[0], quad[1]), glm::max(quad[2], quad[3]))
        - glm::min(glm::min(quad[0], quad[1]), glm::min(quad[2], quad[3]));
}
