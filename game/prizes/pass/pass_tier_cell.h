#pragma once
#include "engine/ui/widgets/label.h"
#include "game/prizes/pass/reward_tile.h"
#include "game/prizes/season/battle_pass_manager.h"

/// A tier on the track of the pass: whether the player is there, and what it gives on both tracks. It is empty until it
/// is furnished, yet as wide.
class PassTierCell : public Column {
public:
    static constexpr float BASE_WIDTH = 128, MILESTONE_WIDTH = 188;

    explicit PassTierCell(const PassTierDefinition& tier);
    int tier_index() const { return _tier.tier_index; }
    void furnish();
    bool is_furnished() const { return _tiles[0]; }
    /// The player's pass may have changed.
    void refresh();
    /// Once it is furnished.
    RewardTile& tile(bool premium) const { return *_tiles[premium]; }

    // Of its free reward, or of that of the premium track
    Signal<PassRewardPlace> claim_pressed;
    Signal<PassRewardPlace> preview_requested;
    Signal<PassRewardPlace> wishlist_toggled;

private:
    const PassTierDefinition& _tier;
    Label* _title = nullptr;
    Label* _hint = nullptr; ///< here, or how far it is to there
    std::array<RewardTile*, 2> _tiles{};
};
