#pragma once
#include "engine/base/json.h"

class Record;

/// The reward of a tier on one of the two tracks of the pass: coins, an item, or both.
struct PassRewardDefinition {
    int coin_value = 0; ///< how many coins it pays
    std::string item_id;
    std::string label; ///< French; "" for the name of the reward itself
    int own_rarity = -1; ///< -1 for the item's own rarity
    std::string icon; ///< a name in `IconCatalog`; "" for a picture of the reward
    bool preview_3d = false; ///< shows a turning pawn on the card of the season

    /// Returns the translated name of the reward, such as "20 pièces".
    std::string resolved_label() const;
    int rarity() const;
    void read(Record& record);
};

struct PassTierDefinition {
    int tier_index = 0; ///< from 1 on
    int xp_required = 0; ///< total experience, not counted from the tier before
    bool is_milestone = false;
    PassRewardDefinition free_reward, premium_reward;

    const PassRewardDefinition& reward(bool premium) const { return premium ? premium_reward : free_reward; }
    void read(Record& record);
};

/// The tiers of a pass, and which of them is reached with how much experience.
class PassTierCatalog {
public:
    /// Returns the tiers of the current season, which are read once.
    static const PassTierCatalog& shared();
    /// Reads the tiers from the text of a record.
    explicit PassTierCatalog(std::string_view text);

    const std::vector<PassTierDefinition>& all() const { return _tiers; }
    /// Returns null if there is no such tier.
    const PassTierDefinition* find(int tier_index) const;

    /// Returns the last tier that is reached with this experience, or 0 before the first.
    int tier_at(std::int64_t xp) const;
    /// Returns the next tier, or null after the last.
    const PassTierDefinition* next_at(std::int64_t xp) const;
    /// Returns the progress towards the next tier, from 0 to 1. It is 1 after the last.
    double ratio_at(std::int64_t xp) const;
    /// Returns the experience that the last tier needs.
    int get_max_tier_xp() const { return _tiers.empty() ? 0 : _tiers.back().xp_required; }

private:
    std::vector<PassTierDefinition> _tiers;
};
