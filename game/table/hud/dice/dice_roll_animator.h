#pragma once
#include "engine/base/flow.h"
#include "engine/ui/containers.h"
#include "game/table/feedback/reward_fx_spawner.h"

class DiceRollSprite;

/// Announces when the dice of a roll can be read, and makes each value fly to the dice row. If the board has no dice,
/// it rolls flat ones itself.
class DiceRollAnimator : public Control {
public:
    static constexpr float DIE_DISPLAY_SIZE = 100;

    DiceRollAnimator();

private:
    void ready() override;
    /// `b` is 0 if only one die was rolled.
    Task<> _on_dice_rolled(int a, int b);
    /// Sends each value from its position on the screen to the dice row.
    void _launch_bubbles(int a, Vec2 from_a, int b, Vec2 from_b);

    Row& _flat_dice;
    DiceRollSprite& _die_a;
    DiceRollSprite& _die_b;
    RewardFxSpawner& _bubbles;
    Generation _rolls; ///< only the latest roll is announced
};
