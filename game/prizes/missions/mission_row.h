#pragma once
#include "engine/ui/widgets/panel.h"
#include "game/interface/widgets/effects/claim_halo.h"
#include "game/interface/widgets/kit/icon_label.h"
#include "game/interface/widgets/kit/list_row.h"
#include "game/interface/widgets/motion/tween_once.h"
#include "game/prizes/missions/mission_manager.h"

/// A reward that the player can earn: white while in progress, green when it can be claimed, translucent afterwards.
/// Pressing the row or its button claims it.
class ClaimRow : public PaperRow {
public:
    enum CardState { RUNNING, CLAIMABLE, CLAIMED };

    ClaimRow();
    void set_state(CardState state);
    CardState card_state() const { return _state; }
    /// While true, the row can't be pressed, as the back end is being asked.
    void set_claim_in_progress(bool in_progress);
    /// Shows the main part of the reward in a box of its own. An amount of 0 hides it.
    void set_reward(Icon icon, int amount);
    /// Returns the point from which the reward flies to its counter.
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

/// A mission with its progress and its reward.
class MissionRow : public ClaimRow {
public:
    void setup(const MissionManager::Progress& progress, bool animate = false);
};
