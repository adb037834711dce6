#pragma once
#include "engine/base/flow.h"
#include "engine/ui/containers.h"

class DiceRollSprite;

/// Tells when the dice of a roll can be read. Where the board has none, it rolls flat ones itself.
class DiceRollAnimator : public Row {
public:
    static constexpr float DIE_DISPLAY_SIZE = 100;

    DiceRollAnimator();

private:
    void ready() override;
    Task<> _on_dice_rolled(int a, int b);

    DiceRollSprite& _die_a;
    DiceRollSprite& _die_b;
    Generation _rolls; ///< only the latest is told
};
