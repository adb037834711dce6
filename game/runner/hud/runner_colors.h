#pragma once
#include "engine/base/geometry.h"

// What the parts of a race's display have in common.

namespace runner_colors {
inline constexpr Color OUTLINE{0.027451f, 0.047059f, 0.164706f}; ///< edges, shadows, dark letters
inline constexpr Color CTA_YELLOW{1, 0.823529f, 0.121569f}; ///< calls to act, first places
inline constexpr Color ALERT{1, 0.231373f, 0.305882f};
inline constexpr Color LIME{0.62f, 0.92f, 0.25f}; ///< good news
inline constexpr Color WHITE;
// Of toasts and lines of the feed
inline constexpr Color REFUSAL{1, 0.86f, 0.88f};
inline constexpr Color NEUTRAL{0.86f, 0.88f, 0.95f};
inline constexpr Color MINE_PINK{1, 0.18f, 0.533f};
}
