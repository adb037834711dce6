#pragma once
#include "engine/world/mesh_instance.h"
#include "game/match/dice_system.h"

/// The match's dice, standing on the board. A roll makes them jump, tumble and land on what the match has decided.
///
/// They stay hidden until the first match or roll, and cost nothing while they lie still.
class BoardDice3D : public Node3D {
public:
    static constexpr std::string_view GROUP = "board_dice_3d";
    static constexpr double AIR_SECONDS = 0.63 / DiceRollTiming::SPEED;
    static constexpr double BOUNCE_SECONDS = 0.21 / DiceRollTiming::SPEED;
    static constexpr double SETTLE_SECONDS = 0.15 / DiceRollTiming::SPEED;
    static constexpr double SECOND_DIE_DELAY = 0.045 / DiceRollTiming::SPEED;
    static constexpr double TOTAL_SECONDS = AIR_SECONDS + BOUNCE_SECONDS + SETTLE_SECONDS + SECOND_DIE_DELAY;

    BoardDice3D();
    /// Those that can be seen now, if any.
    static BoardDice3D* find_active(Tree& tree);

    /// The last roll has come to rest.
    Signal<> roll_landed;
    bool is_rolling() const;
    int shown_count() const;
    DieValues shown_values() const;
    /// Where a die appears in the picture.
    Vec2 screen_point(int die) const;
};
