#pragma once
#include "engine/ui/widgets/panel.h"
#include "game/interface/widgets/effects/claim_halo.h"
#include "game/interface/widgets/kit/icon_label.h"
#include "game/interface/widgets/kit/list_row.h"
#include "game/interface/widgets/motion/tween_once.h"
#include "game/prizes/missions/mission_manager.h"

/// Something that will be the player's: white while it is on its way, green when he can take it, a shade once he has.
/// The whole row takes it, like its button.
class ClaimRow : public PaperRow {
public:
    enum CardState { RUNNING, CLAIMABLE, CLAIMED };

    ClaimRow();
    void set_state(CardState state);
    CardState card_state() const { return _state; }
    /// The back end is asked: nothing more to press.
    void set_claim_in_progress(bool in_progress);
    /// The larger part of it, in a box of its own; none for 0.
    void set_reward(Icon icon, int amount);
    /// Where the reward flies from.
    Vec2 get_reward_source_global_position() const;
    void celebrate() { _pop.play(); }

    Signal<> claim_pressed;

private:
    void _refresh();

    Button& _claim;
    ClaimHalo& _halo;
    PanelBox& _reward;
    IconLabel& _amount;
    TweenOnce& _pop;
    CardState _state = RUNNING;
    bool _is_claiming = false;
};

/// A mission, how far it has come, and what it brings.
class MissionRow : public ClaimRow {
public:
    void setup(const MissionManager::Progress& progress, bool animate = false);
};
