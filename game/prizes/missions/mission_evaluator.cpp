#include "game/prizes/missions/mission_evaluator.h"
#include "engine/base/translation.h"
#include "game/ludo/match/online_match_type.h"

static_assert(int(MissionDefinition::ANY) == OnlineMatchType::ANY
    && int(MissionDefinition::QUICK) == OnlineMatchType::QUICK
    && int(MissionDefinition::PRIVATE) == OnlineMatchType::PRIVATE
    && int(MissionDefinition::RANKED) == OnlineMatchType::RANKED
    && int(MissionDefinition::EVENT) == OnlineMatchType::EVENT);

static std::string _base_key(const MissionDefinition& mission)
{
    if (!mission.stat_key.empty())
        return mission.stat_key;
    switch (mission.kind) {
    case MissionDefinition::PLAY_MATCH:
        return "matches_played";
    case MissionDefinition::WIN_MATCH:
        return "matches_won";
    case MissionDefinition::CAPTURE_PAWN:
        return "captures";
    case MissionDefinition::DICE_ROLL:
        return "dice_rolls";
    case MissionDefinition::DICE_SIX:
        return "six_count";
    case MissionDefinition::DICE_DOUBLE_SIX:
        return "double_six_count";
    case MissionDefinition::DICE_SUM: {
        const auto sum = mission.condition.find("sum");
        return "dice_sum_" + std::to_string(sum == mission.condition.end() ? 0 : sum->second);
    }
    case MissionDefinition::DISTANCE_MOVED:
        return "distance_moved";
    case MissionDefinition::MOVE_COUNT:
        return "moves";
    case MissionDefinition::SPAWN_PAWN:
        return "pawns_spawned";
    case MissionDefinition::PAWN_FINISHED:
        return "pawns_finished";
    case MissionDefinition::ENTER_HOME_LANE:
        return "home_lane_entries";
    case MissionDefinition::TURN_BUSTED:
        return "turns_busted";
    case MissionDefinition::PAWNS_LOST:
        return "pawns_lost";
    case MissionDefinition::HOSTAGES_RELEASED:
        return "hostages_released";
    case MissionDefinition::BARRIER_CREATED:
        return "barriers_created";
    case MissionDefinition::DOOR_BROKEN:
        return "doors_broken";
    case MissionDefinition::MULTI_CAPTURE:
        return "multi_capture_count";
    case MissionDefinition::AI_MATCH_PLAYED:
        return mission.ai_difficulty_floor < 1
            ? "ai_matches_played"
            : "ai_matches_played_floor" + std::to_string(mission.ai_difficulty_floor);
    case MissionDefinition::CONDITIONAL_WIN:
    case MissionDefinition::SEQUENCE:
        break;
    }
    return "";
}

std::string MissionEvaluator::stat_key_for(const MissionDefinition& mission)
{
    const std::string key = _base_key(mission);
    return mission.match_type == MissionDefinition::ANY ? key : OnlineMatchType::scoped_key(key, mission.match_type);
}

bool MissionEvaluator::evaluate_match_end(const MissionDefinition& mission, const MatchRecord& match)
{
    const auto meets = [&](const std::string& rule, int value) {
        if (rule == "win")
            return match.win == bool(value);
        for (const auto& [name, figure] :
            {std::pair("captures", match.captures), {"pawns_lost", match.pawns_lost}, {"turns", match.turns}}) {
            if (rule == std::string(name) + "_min")
                return figure >= value;
            if (rule == std::string(name) + "_max")
                return figure <= value;
        }
        return false;
    };
    return !mission.condition.empty()
        && std::ranges::all_of(mission.condition, [&](const auto& rule) { return meets(rule.first, rule.second); });
}

std::string MissionEvaluator::where_caption(const MissionDefinition& mission)
{
    return mission.kind == MissionDefinition::AI_MATCH_PLAYED ? tr("Hors ligne · vs IA")
                                                              : OnlineMatchType::caption(mission.match_type);
}
