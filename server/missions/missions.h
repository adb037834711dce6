#pragma once
#include "game/shared/goods/mission_definition.h"
#include "server/economy/economy.h"
#include "server/matches/match_extra.h"

/// Pays the rewards of missions. The games count the progress. The back end knows how many matches players have
/// finished in a period, and so what they can have reached. A match that the others left at once doesn't count.
class Missions final : public MatchExtra, public EconomyViewPart {
public:
    explicit Missions(BackEnd& back_end);

    /// NOT_ACTIVE: the mission isn't offered now. NOT_ELIGIBLE: the player has finished too few matches for it.
    enum Outcome { DONE, REPEATED, NOT_ACTIVE, NOT_ELIGIBLE };
    Outcome claim(const std::string& user_id, const MissionDefinition& mission);

    void ended(const MatchFacts& match) override;
    void describe(const std::string& user_id, Json& economy) override;

private:
    std::string _period_of(const MissionDefinition& mission, std::int64_t day) const;
    int _matches_in(const std::string& user_id, MissionDefinition::Period period, std::int64_t day) const;

    BackEnd& _back_end;
    Database& _database;
};
