/*
 * Works out from a mission's definition which statistic it follows, how far the player's totals
 * would take it, and whether a finished match meets its condition. The functions keep no state:
 * totals come from the `MissionEventTracker` passed in, match figures from a `MatchRecord`.
 */
#include "game/prizes/missions/mission_evaluator.h"
#include "engine/base/translation.h"
#include "game/ludo/match/online_match_type.h"
#include "game/prizes/missions/mission_event_tracker.h"

// `match_type` is handed to `OnlineMatchType` as it is, so both sets of numbers must agree. If one
// changes, the build stops here.
static_assert(int(MissionDefinition::ANY) == OnlineMatchType::ANY
    && int(MissionDefinition::QUICK) == OnlineMatchType::QUICK
    && int(MissionDefinition::PRIVATE) == OnlineMatchType::PRIVATE
    && int(MissionDefinition::RANKED) == OnlineMatchType::RANKED
    && int(MissionDefinition::EVENT) == OnlineMatchType::EVENT);

std::string MissionEvaluator::stat_key_for(const MissionDefinition& mission)
{
    const std::string key = mission.counted_stat();
    // A mission for ranked matches that counts "captures" follows "captures@ranked"; one for any
    // match follows plain "captures".
    return mission.match_type == MissionDefinition::ANY ? key : OnlineMatchType::scoped_key(key, mission.match_type);
}

int MissionEvaluator::progress_for(const MissionDefinition& mission, const MissionEventTracker& statistics)
{
    const bool is_cumulative = mission.scope == MissionDefinition::Scope::CUMULATIVE;
    // Capped at the target: 37 captures towards 25 give 25.
    return is_cumulative ? std::min(statistics.get_stat(stat_key_for(mission)), mission.target_count) : 0;
}

bool MissionEvaluator::evaluate_match_end(const MissionDefinition& mission, const MatchRecord& match)
{
    const auto meets = [&](const std::string& rule, int value) {
        // A value of 0 demands that the match was not won.
        if (rule == "win")
            return match.win == bool(value);
        for (const auto& [name, figure] :
            {std::pair("captures", match.captures), {"pawns_lost", match.pawns_lost}, {"turns", match.turns}}) {
            // "captures_min" with 3 is met by 4 captures; "turns_max" with 20 isn't met by 21
            // turns.
            if (rule == std::string(name) + "_min")
                return figure >= value;
            if (rule == std::string(name) + "_max")
                return figure <= value;
        }
        // An unknown rule fails, so a mission isn't completed by a condition that can't be
        // checked.
        return false;
    };
    // An empty condition must be ruled out first, since `all_of` is true for an empty range.
    return !mission.condition.empty()
        && std::ranges::all_of(mission.condition, [&](const auto& rule) { return meets(rule.first, rule.second); });
}

std::string MissionEvaluator::where_caption(const MissionDefinition& mission)
{
    return mission.kind == MissionDefinition::AI_MATCH_PLAYED ? tr("Hors ligne · vs IA")
                                                              : OnlineMatchType::caption(mission.match_type);
}
