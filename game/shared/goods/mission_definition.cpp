/*
 * Reads missions and checks that each can be accomplished, then answers what a mission counts,
 * when it is active and how many matches it takes. A table with one row per kind links the
 * enumeration to the names in records and to the counted statistics. Reading follows a fixed
 * order, because the kind decides the default scope, and both decide which conditions are valid.
 * The functions at the end work on day numbers alone and name the period in which progress is kept
 * apart.
 */
#include "game/shared/goods/mission_definition.h"
#include "engine/base/clock.h"
#include "engine/files/record.h"
#include <chrono>
#include <ranges>

namespace {

struct KindRow {
    MissionDefinition::Kind kind;
    const char* name; ///< in records
    const char* stat; ///< what the kind counts, as a name of `MissionEventTracker`; "" if it isn't a count
};

}

/// All kinds, in the order of the enumeration.
static constexpr KindRow KINDS[]{
    {MissionDefinition::PLAY_MATCH, "PLAY_MATCH", "matches_played"},
    {MissionDefinition::WIN_MATCH, "WIN_MATCH", "matches_won"},
    {MissionDefinition::CAPTURE_PAWN, "CAPTURE_PAWN", "captures"},
    {MissionDefinition::DICE_ROLL, "DICE_ROLL", "dice_rolls"},
    {MissionDefinition::DICE_SIX, "DICE_SIX", "six_count"},
    {MissionDefinition::DICE_DOUBLE_SIX, "DICE_DOUBLE_SIX", "double_six_count"},
    {MissionDefinition::DICE_SUM, "DICE_SUM", "dice_sum"},
    {MissionDefinition::DISTANCE_MOVED, "DISTANCE_MOVED", "distance_moved"},
    {MissionDefinition::MOVE_COUNT, "MOVE_COUNT", "moves"},
    {MissionDefinition::SPAWN_PAWN, "SPAWN_PAWN", "pawns_spawned"},
    {MissionDefinition::PAWN_FINISHED, "PAWN_FINISHED", "pawns_finished"},
    {MissionDefinition::ENTER_HOME_LANE, "ENTER_HOME_LANE", "home_lane_entries"},
    {MissionDefinition::TURN_BUSTED, "TURN_BUSTED", "turns_busted"},
    {MissionDefinition::PAWNS_LOST, "PAWNS_LOST", "pawns_lost"},
    {MissionDefinition::HOSTAGES_RELEASED, "HOSTAGES_RELEASED", "hostages_released"},
    {MissionDefinition::CONDITIONAL_WIN, "CONDITIONAL_WIN", ""},
    {MissionDefinition::SEQUENCE, "SEQUENCE", ""},
    {MissionDefinition::BARRIER_CREATED, "BARRIER_CREATED", "barriers_created"},
    {MissionDefinition::DOOR_BROKEN, "DOOR_BROKEN", "doors_broken"},
    {MissionDefinition::MULTI_CAPTURE, "MULTI_CAPTURE", "multi_capture_count"},
    {MissionDefinition::AI_MATCH_PLAYED, "AI_MATCH_PLAYED", "ai_matches_played"},
};
// Row n must describe kind n, because KINDS[kind] is used as a direct lookup without a search. A
// row inserted in the wrong place stops the build here.
static_assert(
    [] {
        int next = 0;
        return std::ranges::all_of(KINDS, [&](const KindRow& row) { return row.kind == next++; });
    }(),
    "a kind has no row, or stands elsewhere");

/// True if `condition` of the mission may have this key. Only DICE_SUM has a condition for single rolls.
static bool _is_condition(const MissionDefinition& mission, std::string_view name)
{
    // Kind and scope must be final before this is asked. A cumulative DICE_SUM accepts "sum"
    // alone, while the same kind with PER_MATCH takes the keys for whole matches, such as
    // "captures_min".
    static constexpr std::string_view OF_MATCHES[] = {
        "win", "captures_min", "captures_max", "pawns_lost_min", "pawns_lost_max", "turns_min", "turns_max"};
    return mission.kind == MissionDefinition::DICE_SUM && mission.scope != MissionDefinition::Scope::PER_MATCH
        ? name == "sum"
        : std::ranges::find(OF_MATCHES, name) != std::end(OF_MATCHES);
}

static MissionDefinition::Scope _scope_of(MissionDefinition::Kind kind)
{
    using Scope = MissionDefinition::Scope;
    return kind == MissionDefinition::CONDITIONAL_WIN ? Scope::PER_MATCH
        : kind == MissionDefinition::SEQUENCE         ? Scope::SEQUENCE
                                                      : Scope::CUMULATIVE;
}

// The current kind supplies the default name, so a record without the field keeps it. An unknown
// name is reported along with the list of valid ones, and `otherwise` is returned so that reading
// can go on.
static MissionDefinition::Kind _read_kind(Record& record, MissionDefinition::Kind otherwise)
{
    std::string name = KINDS[otherwise].name;
    record.field("kind", name);
    const auto row = std::ranges::find(KINDS, name, &KindRow::name);
    if (row != std::end(KINDS))
        return row->kind;
    record.fault(fmt::format("« kind » doit être l'un de {}, pas « {} »",
        fmt::join(KINDS | std::views::transform(&KindRow::name), ", "), name));
    return otherwise;
}

// An explicit stat_key wins over everything else. Otherwise the name comes from the kind, with a
// suffix where one kind has several counters.
std::string MissionDefinition::counted_stat() const
{
    if (!stat_key.empty())
        return stat_key;
    const std::string stat = KINDS[kind].stat;
    // Each sum has a counter of its own: a condition of sum 7 gives "dice_sum_7".
    if (kind == DICE_SUM) {
        const auto sum = condition.find("sum");
        return stat + "_" + std::to_string(sum == condition.end() ? 0 : sum->second);
    }
    // A floor of 2 gives "ai_matches_played_floor2". Both -1 and 0 use the plain name.
    return kind == AI_MATCH_PLAYED && ai_difficulty_floor > 0 ? stat + "_floor" + std::to_string(ai_difficulty_floor)
                                                              : stat;
}

bool MissionDefinition::is_active(std::string_view current_season_id, std::int64_t now) const
{
    return (season_id.empty() || season_id == current_season_id) && (starts_at == 0 || now >= starts_at)
        && (ends_at == 0 || now <= ends_at);
}

void MissionDefinition::read(Record& record)
{
    record.field("display_name", display_name);
    kind = _read_kind(record, kind);
    record.field("period", period, {"DAILY", "WEEKLY", "SEASON", "PERMANENT"});
    // Set between kind and scope on purpose: it needs the kind just read, and is the default for
    // the field that follows.
    scope = _scope_of(kind);
    record.field("scope", scope, {"CUMULATIVE", "PER_MATCH", "SEQUENCE"});
    record.field("difficulty", difficulty, {"NORMAL", "EASY", "MEDIUM", "HARD"});
    record.field("match_type", match_type, {"ANY", "QUICK", "PRIVATE", "RANKED", "EVENT"});
    record.field("ai_difficulty_floor", ai_difficulty_floor, -1, 2);
    record.field("target_count", target_count, 1);
    record.field("stat_key", stat_key);
    Json rules = Json::object();
    record.field("condition", rules);
    for (const auto& [name, value] : rules.items()) {
        // Booleans are stored as 0 or 1 so that all conditions fit one map of integers: "win":
        // true becomes 1.
        condition[name] = value.is_boolean() ? value.get<bool>() : int32_in(rules, name);
        if (!_is_condition(*this, name))
            record.fault(fmt::format("condition « {} » inconnue : la mission ne serait jamais accomplie", name));
    }
    record.field("sequence", sequence);
    record.field("season_id", season_id);
    record.field("starts_at", starts_at);
    record.field("ends_at", ends_at);
    record.field("alt_mission_id", alt_mission_id);
    record.field("enabled", enabled);
    record.field("reward_coins", reward_coins, 0);
    record.field("reward_xp", reward_xp, 0);
    record.field("reward_item_id", reward_item_id);

    if (display_name.empty())
        record.fault("il lui faut un nom");
    // An end of 0 is no limit and may stand with any start. Otherwise the end may equal the start,
    // but not precede it.
    if (starts_at < 0 || ends_at < 0 || (ends_at > 0 && ends_at < starts_at))
        record.fault("elle finit avant de commencer");
    if (kind == AI_MATCH_PLAYED && match_type != ANY)
        record.fault("contre l'ordinateur, on joue hors ligne : match_type doit rester ANY");
    // CONDITIONAL_WIN and SEQUENCE have no statistic of their own. If a record makes one of them
    // CUMULATIVE, it also needs a stat_key.
    if (scope == Scope::CUMULATIVE && counted_stat().empty())
        record.fault("rien ne la ferait avancer : son scope n'est pas celui de son kind");
    // DICE_SUM needs a condition in every scope, as its kind alone doesn't say which sum counts.
    if ((scope == Scope::PER_MATCH || kind == DICE_SUM) && condition.empty())
        record.fault("il lui faut une condition");
    // Each step counts as one unit of progress, so a mission of three steps needs a target_count
    // of 3. An empty sequence never fits the SEQUENCE scope.
    if ((scope == Scope::SEQUENCE) != (int(sequence.size()) == target_count && !sequence.empty()))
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

/// The most progress of each kind that one match can bring.
struct MostInAMatch {
    std::map<MissionDefinition::Kind, int> most;
    void read(Record& record)
    {
        // The field names are those of the kinds. Kinds with 0 or no value get no entry, which
        // also keeps zero out of the division in least_matches().
        for (const KindRow& row : KINDS) {
            int value = 0;
            record.field(row.name, value, 0);
            if (value > 0)
                most[row.kind] = value;
        }
    }
};

}

int MissionDefinition::least_matches() const
{
    static const auto table = load_record<MostInAMatch>("resources/goods/most_in_a_match");
    // These matches are offline, so the table of gains per match doesn't apply to them.
    if (kind == AI_MATCH_PLAYED)
        return 0;
    const auto found = table.most.find(kind);
    // Divides and rounds up: a target of 10 with at most 4 per match gives (10 + 3) / 4 = 3
    // matches. A kind without an entry counts as one match.
    return found == table.most.end() ? 1 : (target_count + found->second - 1) / found->second;
}

// ---------------------------------------------------------------------------------------------------------------------

std::int64_t monday_of(std::int64_t day)
{
    // Counted from Monday as 0. Day 4, 5 January 1970, gives 4 - 7 % 7 = 4 and is its own Monday;
    // day 0 gives -3, the Monday before.
    constexpr int THURSDAY = 3; // 1970 began on one
    return day - (day + THURSDAY) % 7;
}

/// Returns the name of the week. It belongs to the year that contains most of its days.
static std::string _iso_week_key(std::int64_t day)
{
    using namespace std::chrono;
    // The Thursday is the middle of the week, so its year is the one that holds at least four of
    // the seven days.
    const sys_days thursday{days(monday_of(day) + 3)};
    const year year = year_month_day(thursday).year();
    // The Thursday's place in its year, from 0, gives the week. For 1 January 2027 the Thursday is
    // 31 December 2026, day 364, so the key is "2026-W53".
    return fmt::format("{:04}-W{:02}", int(year), (thursday - sys_days(year / January / 1)).count() / 7 + 1);
}

std::string period_key(MissionDefinition::Period period, std::int64_t day, const std::string& season_id)
{
    switch (period) {
    case MissionDefinition::DAILY:
        // Converts days to milliseconds and keeps the first ten characters, the date without the
        // time.
        return iso_time(day * 24 * 3600 * 1000).substr(0, 10);
    case MissionDefinition::WEEKLY:
        return _iso_week_key(day);
    case MissionDefinition::SEASON:
        return season_id;
    case MissionDefinition::PERMANENT:
        break;
    }
    return "";
}
