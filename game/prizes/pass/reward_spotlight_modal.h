#pragma once
#include "engine/ui/containers.h"
#include "game/interface/widgets/dialogs/modal_base.h"
#include "game/prizes/season/battle_pass_manager.h"

class CelebrationFx;
class CosmeticPreview;
class RewardPicture;
class ScreenFlash;
class ShockwaveRing;

/// Reveals a reward that the player has just taken, the grander the rarer it is, and offers to put it on.
class RewardSpotlightModal : public ModalBase {
public:
    static constexpr double SPIN_DEGREES_PER_SECOND = 16;
    static constexpr double HIT_STOP_SECONDS = 0.11; ///< before the rarest
    static constexpr double ARRIVE_SECONDS = 0.42;
    static constexpr float ARRIVE_FROM_SCALE = 0.6f;

    RewardSpotlightModal();
    /// Milestones and what is rare enough earn one.
    static bool should_spotlight(PassRewardPlace reward);
    void open_reward(PassRewardPlace reward);

    Signal<> closed;
    Signal<std::string> equip_requested; ///< after `closed`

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
    bool _can_equip = false, _wants_to_equip = false;
};
