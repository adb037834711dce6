#pragma once
#include "engine/scene/tween.h"
#include "game/interface/widgets/dialogs/modal_base.h"
#include "game/interface/widgets/kit/glyph_box.h"
#include "game/prizes/pass/reward_picture.h"
#include "game/prizes/wheel/fortune_wheel_manager.h"

class Box;
class Column;
class PanelBox;

/// Shows what the player has won.
class WheelResultModal : public ModalBase {
public:
    WheelResultModal();
    /// `recovered`: the prize was won earlier, but not seen.
    void show_result(const FortuneWheelManager::Grant& grant, bool can_spin_again, bool recovered = false);

    // One of these is emitted once the dialog has closed.
    Signal<> continue_pressed;
    Signal<> spin_again_pressed;

private:
    void _dismiss() override;
    void _show_reward(const WheelReward& reward, int rarity);
    void _pop(int rarity);

    Box& _layout;
    Column& _won;
    PanelBox& _rarity_chip;
    Label& _rarity_label;
    Control& _visual;
    GlyphBox& _icon;
    RewardPicture& _look;
    Column& _texts;
    Label& _reward_name;
    Label& _status_label;
    PanelBox& _duplicate_box;
    GlyphBox& _duplicate_icon;
    Label& _duplicate_amount;
    bool _can_spin_again = false, _spin_again_chosen = false;
    Tween _visual_tween;
};
