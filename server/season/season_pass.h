#pragma once
#include "game/shared/goods/pass_tier_definition.h"
#include "game/shared/goods/season_definition.h"
#include "server/economy/economy.h"

/// One of the two rewards of a tier.
struct PassReward {
    const PassTierDefinition* tier;
    bool premium;
};

/// The season pass: how far players have come by their experience, whether they have the premium track, and what they
/// have claimed. The rewards are in the records of game/shared/goods.
///
/// If these records name another season when the back end starts, the former season ends: players receive everything
/// that they had reached but not claimed, and all begin anew.
class SeasonPass final : public EconomyViewPart {
public:
    explicit SeasonPass(BackEnd& back_end);

    bool is_premium(const std::string& user_id) const;

    enum Outcome { DONE, REPEATED, NOT_REACHED, NOT_PREMIUM };
    Outcome claim(const std::string& user_id, const PassTierDefinition& tier, bool premium);
    /// Claims everything that the player has reached. Returns what they hadn't claimed before.
    std::vector<PassReward> claim_all(const std::string& user_id);
    /// Claims the rewards for experience beyond the last tier.
    void claim_prestige(const std::string& user_id);
    /// Returns false if the player has too few gems.
    bool unlock_premium(const std::string& user_id);

    void describe(const std::string& user_id, Json& economy) override;

private:
    /// A season with its tiers, possibly a former one.
    struct Season {
        SeasonDefinition about;
        PassTierCatalog tiers;
    };
    int _prestige_of(const std::string& user_id) const;
    bool _claim(const std::string& user_id, const Season& season, const PassTierDefinition& tier, bool premium);
    std::vector<PassReward> _claim_all(const std::string& user_id, const Season& season);
    void _claim_prestige(const std::string& user_id, const Season& season);
    void _change_season();
    void _end(const Season& season);

    BackEnd& _back_end;
    Database& _database;
    Economy& _economy;
    const Season _season{SeasonDefinition::shared(), PassTierCatalog::shared()};
};
