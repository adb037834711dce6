#pragma once
#include "engine/ui/containers.h"
#include "game/table/nameplate/rarity_frame.h"

class CosmeticPreview;
class IconLabel;
class Label;

/// Shows the season's main reward on a pawn that turns.
class HeroRewardCard : public RarityFrame {
public:
    static constexpr double SPIN_DEGREES_PER_SECOND = 16;

    HeroRewardCard();
    void refresh();
    /// Call with true while something else turns on the screen.
    void set_paused(bool paused);
    /// Shows the pawn above the texts, which needs more room.
    void set_large(bool large);

private:
    void ready() override;
    void _spin();

    Box& _row;
    CosmeticPreview& _stage;
    Column& _texts;
    Label& _name;
    Label& _rarity;
    Label& _tier;
    Label& _message;
    IconLabel& _obtained;
    bool _is_paused = false;
};
