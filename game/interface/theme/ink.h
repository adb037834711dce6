#pragma once
#include "engine/base/geometry.h"

/// The colours in which the game draws on its screens, over the board and on it.
namespace ink {
inline constexpr Color WHITE;
inline constexpr Color DARK{0.027451f, 0.047059f, 0.164706f}; ///< edges, shadows, text on a light background
inline constexpr Color GOLD{1, 0.823529f, 0.121569f}; ///< calls to action, first places
inline constexpr Color ALERT{1, 0.231373f, 0.305882f};
inline constexpr Color PINK{1, 0.180392f, 0.533333f}; ///< mines and captures
}
