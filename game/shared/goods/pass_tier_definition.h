#pragma once
#include "engine/base/json.h"

class Record;

/// What a tier of the pass gives on one of its two tracks: coins, something to wear, or both.
struct PassRewardDefinition {
    int coins = 0;
    std::string item_id;
    std::string own_label; ///< French; "": it is called after what it gives
    int own_rarity = -1; ///< -1: that of the item
    std::string icon; ///< as `IconCatalog` names it; "": a picture of what it gives
    bool preview_3d = false; ///< a pawn that turns on the season's own card

    /// "20 pièces", or what the item is called, in the player's language.
    std::string label() const;
    int rarity() const;
    void read(Record& record);
};

struct PassTierDefinition {
    int tier_index = 0; ///< from 1 on
    int xp_required = 0; ///< experience in all, not since the tier before
    bool is_milestone = false;
    PassRewardDefinition free_reward, premium_reward;

    const PassRewardDefinition& reward(bool premium) const { return premium ? premium_reward : free_reward; }
    void read(Record& record);
};

/// The tiers of a pass by their numbers, and how far some experience leads on them.
class PassTierCatalog {
public:
    /// Those of the season that runs, read once.
    static const PassTierCatalog& shared();
    /// From the text of such a record.
    explicit PassTierCatalog(std::string_view text);

    const std::vector<PassTierDefinition>& all() const { return _tiers; }
    /// Nothing when there is none.
    const PassTierDefinition* find(int tier_index) const;

    /// The last tier that is reached; 0 before the first.
    int tier_at(std::int64_t xp) const;
    /// The one to come; nothing after the last.
    const PassTierDefinition* next_at(std::int64_t xp) const;
    /// How far the way to it is gone, from 0 to 1; 1 after the last.
    double ratio_at(std::int64_t xp) const;
    /// What all of them take.
    int max_xp() const { return _tiers.empty() ? 0 : _tiers.back().xp_required; }

private:
    std::vector<PassTierDefinition> _tiers;
};
