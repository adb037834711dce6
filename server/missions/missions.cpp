/*
 * Counts finished matches per player, day and season, and uses the counts to decide whether a
 * mission can be paid. `ended` adds the matches, `_matches_in` sums them over a period, and
 * `claim` compares the sum with what the mission needs at least. `claim` and `describe` both go by
 * the key from `_period_of`: a claim holds as long as its stored key equals today's, so a mission
 * becomes free again without any cleaning up.
 */
#include "server/missions/missions.h"
#include "game/shared/goods/economy_config.h"
#include "game/shared/goods/season_definition.h"
#include "server/accounts/player_days.h"

Missions::Missions(BackEnd& back_end) : _back_end(back_end), _database(back_end.database)
{
    // The season is part of the first key, as a new one can start in the middle of a player's day.
    // The second table has no period in its key: it only holds the last claim of each mission.
    _database.lay_out("missions", {R"(
        CREATE TABLE finished_matches (
            user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
            day BIGINT NOT NULL,
            season TEXT NOT NULL,
            count BIGINT NOT NULL,
            PRIMARY KEY (user_id, day, season));
        CREATE TABLE claimed_missions (
            user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
            mission TEXT NOT NULL,
            period TEXT NOT NULL,
            claimed_at_ms BIGINT NOT NULL,
            PRIMARY KEY (user_id, mission));)"});
}

std::string Missions::_period_of(const MissionDefinition& mission, std::int64_t day) const
{
    return period_key(mission.period, day, SeasonDefinition::shared().id);
}

/// Players were already told what the match has paid. They are told again now that it counts for missions.
void Missions::ended(const MatchFacts& match)
{
    for (const auto& player : match.players)
        if (!player.is_computer && player.left_because.empty() && player.turns >= MatchPay::shared().least_turns) {
            _database.run("INSERT INTO finished_matches (user_id, day, season, count) VALUES ($1, $2, $3, 1) "
                          "ON CONFLICT (user_id, day, season) DO UPDATE SET count = finished_matches.count + 1",
                player.user_id, _back_end.part<PlayerDays>().today(player.user_id), SeasonDefinition::shared().id);
            _back_end.part<Economy>().tell(player.user_id);
        }
}

int Missions::_matches_in(const std::string& user_id, MissionDefinition::Period period, std::int64_t day) const
{
    // A week counts from its Monday: if that is day 100 and today is 103, days 100 to 103 are
    // summed. SEASON and PERMANENT start at 0, and SEASON is narrowed down by the season's id
    // instead.
    const std::int64_t first = period == MissionDefinition::DAILY ? day
        : period == MissionDefinition::WEEKLY                     ? monday_of(day)
                                                                  : 0;
    const std::string season = period == MissionDefinition::SEASON ? SeasonDefinition::shared().id : "";
    return _database
        .first<int>("SELECT COALESCE(SUM(count), 0) FROM finished_matches "
                    "WHERE user_id = $1 AND day >= $2 AND ($3 = '' OR season = $3)",
            user_id, first, season)
        .value_or(0);
}

Missions::Outcome Missions::claim(const std::string& user_id, const MissionDefinition& mission)
{
    // If a player claimed the mission before midnight and lost the reply, they ask for the same reward again, not for
    // the next day's.
    constexpr std::int64_t ASKED_AGAIN_MS = 2 * 60 * 1000;
    const std::int64_t now = _back_end.clock.unix_milliseconds(), today = _back_end.part<PlayerDays>().today(user_id);
    const std::string period = _period_of(mission, today);
    const auto last = _database.first<std::string, std::int64_t>(
        "SELECT period, claimed_at_ms FROM claimed_missions WHERE user_id = $1 AND mission = $2", user_id, mission.id);
    // If a daily mission is claimed at 23:59:30 and again at 00:00:30, the periods differ, but the
    // 60 000 ms between are below 120 000, so nothing more is paid. This comes before the other
    // checks, so a repeated claim is confirmed even if the mission has ended since.
    if (last && (std::get<0>(*last) == period || std::abs(now - std::get<1>(*last)) < ASKED_AGAIN_MS))
        return REPEATED;
    if (!mission.is_active(SeasonDefinition::shared().id, now / 1000))
        return NOT_ACTIVE;
    if (_matches_in(user_id, mission.period, today) < mission.least_matches())
        return NOT_ELIGIBLE;
    _back_end.part<Economy>().pay(user_id,
        {.coins = mission.reward_coins, .xp = mission.reward_xp, .item = mission.reward_item_id}, "mission",
        mission.id + ":" + period);
    _database.run("INSERT INTO claimed_missions (user_id, mission, period, claimed_at_ms) VALUES ($1, $2, $3, $4) "
                  "ON CONFLICT (user_id, mission) DO UPDATE SET period = excluded.period, "
                  "claimed_at_ms = excluded.claimed_at_ms",
        user_id, mission.id, period, now);
    return DONE;
}

void Missions::describe(const std::string& user_id, Json& economy)
{
    const std::int64_t today = _back_end.part<PlayerDays>().today(user_id);
    economy["missionsDay"] = today;
    for (const auto period :
        {MissionDefinition::DAILY, MissionDefinition::WEEKLY, MissionDefinition::SEASON, MissionDefinition::PERMANENT})
        economy["missionsMatches"].push_back(_matches_in(user_id, period, today));
    for (const auto& [id, period] : _database.all<std::string, std::string>(
             "SELECT mission, period FROM claimed_missions WHERE user_id = $1 ORDER BY mission", user_id)) {
        // Claims of past periods stay in the table and are left out here, as are missions that the
        // catalog doesn't have.
        const MissionDefinition* mission = MissionCatalog::shared().find(id);
        if (mission && period == _period_of(*mission, today))
            economy["missionsClaimed"].push_back(id);
    }
}
