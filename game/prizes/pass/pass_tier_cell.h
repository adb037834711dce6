#pragma once
#include "engine/ui/widgets/label.h"
#include "game/prizes/pass/reward_tile.h"
#include "game/prizes/season/battle_pass_manager.h"

/// A tier on the track of the pass: whether the player has reached it, and its rewards on both tracks. It is empty
/// until `furnish` is called, but already has its final width.
class PassTierCell : public Column {
public:
    static constexpr float BASE_WIDTH = 128, MILESTONE_WIDTH = 188;

    explicit PassTierCell(const PassTierDefinition& tier);
    int tier_index() const { return _tier.tier_index; }
    void furnish();
    bool is_furnished() const { return _tiles[0]; }
    /// Call when the player's pass may have changed.
    void refresh();
    /// Only valid after `furnish`.
    RewardTile& tile(bool premium) const { return *_tiles[premium]; }

    // Emitted for the free or the premium reward
    Signal<PassRewardPlace> claim_pressed;
    Signal<PassRewardPlace> preview_requested;
    Signal<PassRewardPlace> wishlist_toggled;

private:
    const PassTierDefinition& _tier;
    Label* _title = nullptr;
    Label* _hint = nullptr; ///< marks the current tier, or shows how far away the next one is
    std::array<RewardTile*, 2> _tiles{};
};
