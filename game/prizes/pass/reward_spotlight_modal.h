#pragma once
#include "engine/ui/containers.h"
#include "game/interface/widgets/dialogs/modal_base.h"
#include "game/prizes/season/battle_pass_manager.h"

class CelebrationFx;
class CosmeticPreview;
class RewardPicture;
class ScreenFlash;
class ShockwaveRing;

/// Reveals a reward that the player has just claimed, and offers to equip it. The rarer the reward, the greater the
/// show.
class RewardSpotlightModal : public ModalBase {
public:
    static constexpr double SPIN_DEGREES_PER_SECOND = 16;
    static constexpr double HIT_STOP_SECONDS = 0.11; ///< a pause before the rarest rewards appear
    static constexpr double ARRIVE_SECONDS = 0.42;
    static constexpr float ARRIVE_FROM_SCALE = 0.6f;

    RewardSpotlightModal();
    /// True for milestones and for rewards that are rare enough.
    static bool should_spotlight(PassRewardPlace reward);
    void open_reward(PassRewardPlace reward);

    Signal<> closed;
    Signal<std::string> equip_requested; ///< the item's id; emitted after `closed`

private:
    void _dismiss() override;
    void _show_look(const PassRewardDefinition& reward);
    Task<> _reveal(int rarity);
    void _celebrate(int rarity);

    Column& _column;
    Control& _visual;
    CosmeticPreview& _stage;
    RewardPicture& _picture;
    Label& _rarity;
    Label& _kind;
    Label& _tier;
    ScreenFlash& _flash;
    ShockwaveRing& _ring;
    CelebrationFx& _confetti;
    std::string _item_id;
    bool _can_equip = false, _equip_chosen = false;
};
