#pragma once
#include "game/shared/goods/pass_tier_definition.h"
#include "game/shared/goods/season_definition.h"
#include "server/economy/economy.h"

/// One of the two rewards of a tier.
struct PassReward {
    const PassTierDefinition* tier;
    bool premium;
};

/// The pass: how far players are on it by their experience, whether they have its premium track, and what they have
/// taken. What it gives stands in the records of game/shared/goods.
///
/// When these name another season at the start, the former one ends: whoever had not taken all that he had reached gets
/// it, and all begin anew.
class SeasonPass final : public EconomyViewPart {
public:
    explicit SeasonPass(BackEnd& back_end);

    bool is_premium(const std::string& user_id) const;

    enum Outcome { DONE, REPEATED, NOT_REACHED, NOT_PREMIUM };
    Outcome claim(const std::string& user_id, const PassTierDefinition& tier, bool premium);
    /// All that he can have; gives what he had not taken before.
    std::vector<PassReward> claim_all(const std::string& user_id);
    /// What lies behind the last tier.
    void claim_prestige(const std::string& user_id);
    /// False when he has too few gems.
    bool unlock_premium(const std::string& user_id);

    void describe(const std::string& user_id, Json& economy) override;

private:
    /// A season with its tiers: also one that is over.
    struct Season {
        SeasonDefinition about;
        PassTierCatalog tiers;
    };
    int _prestige_of(const std::string& user_id) const;
    bool _take(const std::string& user_id, const Season& season, const PassTierDefinition& tier, bool premium);
    std::vector<PassReward> _take_all(const std::string& user_id, const Season& season);
    void _take_prestige(const std::string& user_id, const Season& season);
    void _change_season();
    void _end(const Season& season);

    BackEnd& _back_end;
    Database& _database;
    Economy& _economy;
    const Season _season{SeasonDefinition::shared(), PassTierCatalog::shared()};
};
