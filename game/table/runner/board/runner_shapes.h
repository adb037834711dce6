#pragma once
#include "game/ludo/runner_rules/runner_records.h"
#include "game/table/variant_marks/paints.h"

/// Meshes for the board in a race. They are one cell wide, and their front faces −z.
namespace runner_shapes {

inline constexpr Color TARGET_COLOR{0.098f, 0.827f, 0.773f};
inline constexpr Color TARGET_DANGER = ink::PINK; ///< a move that sets off a mine
inline constexpr Color TARGET_FINISH{1, 1, 1};
inline constexpr Color WAVE_DANGER = ink::ALERT;
inline constexpr Color BONUS_SHIELD_COLOR{0.3f, 0.66f, 1};

Color color_of(BonusType type);
Color mine_color(int owner);

std::shared_ptr<Mesh> bonus_icon(BonusType type);
std::shared_ptr<Mesh> wave_wall(int seat);
/// Points down at the target of a move. `is_round` is for the finish.
std::shared_ptr<Mesh> pointer(Color color, bool is_round);

}
