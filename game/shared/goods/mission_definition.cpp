#include "game/shared/goods/mission_definition.h"
#include "engine/base/clock.h"
#include "engine/files/record.h"
#include <chrono>

static constexpr std::initializer_list<const char*> KINDS{"PLAY_MATCH", "WIN_MATCH", "CAPTURE_PAWN", "DICE_ROLL",
    "DICE_SIX", "DICE_DOUBLE_SIX", "DICE_SUM", "DISTANCE_MOVED", "MOVE_COUNT", "SPAWN_PAWN", "PAWN_FINISHED",
    "ENTER_HOME_LANE", "TURN_BUSTED", "PAWNS_LOST", "HOSTAGES_RELEASED", "CONDITIONAL_WIN", "SEQUENCE",
    "BARRIER_CREATED", "DOOR_BROKEN", "MULTI_CAPTURE", "AI_MATCH_PLAYED"};
static_assert(KINDS.size() == MissionDefinition::AI_MATCH_PLAYED + 1, "a kind has no name, or another's");

bool MissionDefinition::is_active(std::string_view current_season_id, std::int64_t now) const
{
    return (season_id.empty() || season_id == current_season_id) && (starts_at == 0 || now >= starts_at)
        && (ends_at == 0 || now <= ends_at);
}

void MissionDefinition::read(Record& record)
{
    record.field("display_name", display_name);
    record.field("kind", kind, KINDS);
    record.field("period", period, {"DAILY", "WEEKLY", "SEASON", "PERMANENT"});
    record.field("match_type", match_type, {"ANY", "QUICK", "PRIVATE", "RANKED", "EVENT"});
    record.field("ai_difficulty_floor", ai_difficulty_floor, -1, 2);
    record.field("target_count", target_count, 1);
    record.field("stat_key", stat_key);
    Json rules = Json::object();
    record.field("condition", rules);
    for (const auto& [name, value] : rules.items())
        condition[name] = value.is_boolean() ? value.get<bool>() : int32_in(rules, name);
    record.field("sequence", sequence);
    record.field("season_id", season_id);
    record.field("starts_at", starts_at);
    record.field("ends_at", ends_at);
    record.field("alt_mission_id", alt_mission_id);
    record.field("reward_coins", reward_coins, 0);
    record.field("reward_xp", reward_xp, 0);
    record.field("reward_item_id", reward_item_id);

    if (display_name.empty())
        record.fault("il lui faut un nom");
    if (starts_at < 0 || ends_at < 0 || (ends_at > 0 && ends_at < starts_at))
        record.fault("elle finit avant de commencer");
    if (kind == AI_MATCH_PLAYED && match_type != ANY)
        record.fault("contre l'ordinateur, on joue hors ligne : match_type doit rester ANY");
    if ((kind == CONDITIONAL_WIN || kind == DICE_SUM) && condition.empty())
        record.fault("il lui faut une condition");
    if ((kind == SEQUENCE) != (int(sequence.size()) == target_count && !sequence.empty()))
        record.fault("ses étapes et target_count ne vont pas ensemble");
}

std::vector<MissionDefinition> MissionDefinition::load_all()
{
    std::vector<MissionDefinition> all;
    for (auto& [id, mission] : load_records<MissionDefinition>("resources/goods/missions"))
        all.emplace_back(std::move(mission)).id = id;
    return all;
}

namespace {

/// How much of each kind one match can bring at most.
struct MostInAMatch {
    std::map<MissionDefinition::Kind, int> most;
    void read(Record& record)
    {
        for (int kind = 0; kind < int(KINDS.size()); kind++) {
            int value = 0;
            record.field(KINDS.begin()[kind], value, 0);
            if (value > 0)
                most[MissionDefinition::Kind(kind)] = value;
        }
    }
};

}

int MissionDefinition::least_matches() const
{
    static const auto table = load_record<MostInAMatch>("resources/goods/most_in_a_match");
    if (kind == AI_MATCH_PLAYED)
        return 0;
    const auto found = table.most.find(kind);
    return found == table.most.end() ? 1 : (target_count + found->second - 1) / found->second;
}

// ---------------------------------------------------------------------------------------------------------------------

std::int64_t monday_of(std::int64_t day)
{
    constexpr int THURSDAY = 3; // 1970 began on one
    return day - (day + THURSDAY) % 7;
}

/// Of the year in which most of it lies.
static std::string _week_key(std::int64_t day)
{
    using namespace std::chrono;
    const sys_days thursday{days(monday_of(day) + 3)};
    const year year = year_month_day(thursday).year();
    return fmt::format("{:04}-W{:02}", int(year), (thursday - sys_days(year / January / 1)).count() / 7 + 1);
}

std::string period_key(MissionDefinition::Period period, std::int64_t day, const std::string& season_id)
{
    switch (period) {
    case MissionDefinition::DAILY:
        return iso_time(day * 24 * 3600 * 1000).substr(0, 10);
    case MissionDefinition::WEEKLY:
        return _week_key(day);
    case MissionDefinition::SEASON:
        return season_id;
    case MissionDefinition::PERMANENT:
        break;
    }
    return "";
}
