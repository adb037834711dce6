#pragma once
#include "engine/ui/containers.h"
#include "game/table/nameplate/rarity_frame.h"

class CosmeticPreview;
class IconLabel;
class Label;

/// The reward that the season is known by. A pawn turns on it.
class HeroRewardCard : public RarityFrame {
public:
    static constexpr double SPIN_DEGREES_PER_SECOND = 16;

    HeroRewardCard();
    void refresh();
    /// While something else turns on the screen.
    void set_paused(bool paused);
    /// What turns stands above the words, where there is room for it.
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
