#pragma once
#include "game/interface/theme/ink.h"

// Colours shared by the parts of the race display.

namespace runner_colors {
inline constexpr Color LIME{0.62f, 0.92f, 0.25f}; ///< good news
// For toasts and messages in the feed
inline constexpr Color REFUSAL{1, 0.86f, 0.88f};
inline constexpr Color NEUTRAL{0.86f, 0.88f, 0.95f};
}
