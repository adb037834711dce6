#pragma once
#include "engine/base/flow.h"
#include "engine/ui/containers.h"
#include "game/table/feedback/reward_fx_spawner.h"

class DiceRollSprite;

/// Tells when the dice of a roll can be read, and sends each to the dice row. Where the board has none, it rolls flat
/// ones itself.
class DiceRollAnimator : public Control {
public:
    static constexpr float DIE_DISPLAY_SIZE = 100;

    DiceRollAnimator();

private:
    void ready() override;
    Task<> _on_dice_rolled(int a, int b);
    /// Each value from its place on the screen.
    void _launch_bubbles(int a, Vec2 from_a, int b, Vec2 from_b);

    Row& _flat_dice;
    DiceRollSprite& _die_a;
    DiceRollSprite& _die_b;
    RewardFxSpawner& _bubbles;
    Generation _rolls; ///< only the latest is told
};
