#pragma once
#include "game/shared/goods/mission_definition.h"
#include "server/economy/economy.h"
#include "server/matches/match_extra.h"

/// What players have claimed of their missions. Their games count what they do; here is known how many matches they
/// have finished in a period, and so what they can have done in it. One that others have left at once is none.
class Missions final : public MatchExtra, public EconomyViewPart {
public:
    explicit Missions(BackEnd& back_end);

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
