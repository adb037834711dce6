#pragma once
#include "game/shared/goods/catalog.h"
#include <map>
#include <string>

class Record;

/// A goal that players reach by playing, and the reward that they can then claim.
struct MissionDefinition {
    /// A new kind also needs a row in the table of the .cpp file. Often, `stat_key` is enough instead of a new kind.
    enum Kind {
        PLAY_MATCH,
        WIN_MATCH,
        CAPTURE_PAWN,
        DICE_ROLL,
        DICE_SIX,
        DICE_DOUBLE_SIX,
        DICE_SUM, ///< rolls whose sum is the `sum` of `condition`
        DISTANCE_MOVED,
        MOVE_COUNT,
        SPAWN_PAWN,
        PAWN_FINISHED,
        ENTER_HOME_LANE,
        TURN_BUSTED,
        PAWNS_LOST,
        HOSTAGES_RELEASED,
        CONDITIONAL_WIN, ///< matches that fulfil `condition`
        SEQUENCE, ///< actions of one pawn, in the order of `sequence`
        BARRIER_CREATED,
        DOOR_BROKEN,
        MULTI_CAPTURE,
        AI_MATCH_PLAYED, ///< offline, against the computer
    };
    /// How long the mission can be worked on before it starts again.
    enum Period { DAILY, WEEKLY, SEASON, PERMANENT };
    /// What counts as progress: everything in all matches, only matches that fulfil `condition`, or the actions of a
    /// single pawn within a match.
    enum class Scope { CUMULATIVE, PER_MATCH, SEQUENCE };
    enum Difficulty { NORMAL, EASY, MEDIUM, HARD };
    /// The kinds of online match that count. The numbers are those of `OnlineMatchType`.
    enum MatchType { ANY, QUICK, PRIVATE, RANKED, EVENT };

    std::string id;
    std::string display_name; ///< French; the only text that players see
    Kind kind = PLAY_MATCH;
    Period period = DAILY;
    Scope scope = Scope::CUMULATIVE; ///< by default, that of the kind
    Difficulty difficulty = NORMAL; ///< for authors; not used by the code
    MatchType match_type = ANY;
    int ai_difficulty_floor = -1; ///< lowest difficulty allowed for the weakest computer player; -1 for any
    int target_count = 1;
    std::string stat_key; ///< is counted instead of what the kind counts
    std::map<std::string, int> condition;
    std::vector<std::string> sequence; ///< "spawn", "capture", "enter_home", "finish", "barrier"
    std::string season_id; ///< the season in which the mission is available; "" for all
    std::int64_t starts_at = 0, ends_at = 0; ///< Unix seconds, both included; 0 for no limit
    std::string alt_mission_id; ///< an easier mission for players who are stuck
    bool enabled = true; ///< false: is never offered as `alt_mission_id` of another mission

    int reward_coins = 0, reward_xp = 0;
    std::string reward_item_id;

    /// Returns the name under which `MissionEventTracker` counts the progress. "" if it isn't a count. The name does
    /// not include the kind of match.
    std::string counted_stat() const;
    bool is_active(std::string_view current_season_id, std::int64_t now) const;
    /// Returns how many matches the mission takes at least, or 0 if they are played without the server.
    int least_matches() const;

    void read(Record& record);
    static std::vector<MissionDefinition> load_all();
};
using MissionCatalog = Catalog<MissionDefinition>;

/// Returns a name for the period that contains the day: "2027-01-05", "2027-W01", the season, or "" for PERMANENT.
/// `day` is the number of days since 1970.
std::string period_key(MissionDefinition::Period period, std::int64_t day, const std::string& season_id);
/// Returns the Monday of the day's week.
std::int64_t monday_of(std::int64_t day);
