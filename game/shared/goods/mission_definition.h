#pragma once
#include "game/shared/goods/catalog.h"
#include <map>
#include <string>

class Record;

/// Something that players reach by playing, and what it pays when they claim it.
struct MissionDefinition {
    /// A new one needs a row in the .cpp file's table, too, unless `stat_key` does.
    enum Kind {
        PLAY_MATCH,
        WIN_MATCH,
        CAPTURE_PAWN,
        DICE_ROLL,
        DICE_SIX,
        DICE_DOUBLE_SIX,
        DICE_SUM, ///< rolls of the `sum` in `condition`
        DISTANCE_MOVED,
        MOVE_COUNT,
        SPAWN_PAWN,
        PAWN_FINISHED,
        ENTER_HOME_LANE,
        TURN_BUSTED,
        PAWNS_LOST,
        HOSTAGES_RELEASED,
        CONDITIONAL_WIN, ///< a match that ends as `condition` says
        SEQUENCE, ///< what one pawn does, in that order
        BARRIER_CREATED,
        DOOR_BROKEN,
        MULTI_CAPTURE,
        AI_MATCH_PLAYED, ///< offline, against the computer
    };
    /// Every so often it can be done anew.
    enum Period { DAILY, WEEKLY, SEASON, PERMANENT };
    /// How it comes forward: from match to match, within one that must end as `condition` says, or by what one pawn
    /// does there.
    enum class Scope { CUMULATIVE, PER_MATCH, SEQUENCE };
    enum Difficulty { NORMAL, EASY, MEDIUM, HARD };
    /// The online matches that count, by the numbers of `OnlineMatchType`.
    enum MatchType { ANY, QUICK, PRIVATE, RANKED, EVENT };

    std::string id;
    std::string display_name; ///< French: all that players read of it
    Kind kind = PLAY_MATCH;
    Period period = DAILY;
    Scope scope = Scope::CUMULATIVE; ///< unless said otherwise, that of its kind
    Difficulty difficulty = NORMAL; ///< for authors: no rule asks for it
    MatchType match_type = ANY;
    int ai_difficulty_floor = -1; ///< the weakest computer player must be as good as that; -1 for any
    int target_count = 1;
    std::string stat_key; ///< counted in place of what its kind counts
    std::map<std::string, int> condition;
    std::vector<std::string> sequence; ///< "spawn", "capture", "enter_home", "finish", "barrier"
    std::string season_id; ///< the only one in which it is there; "" for all
    std::int64_t starts_at = 0, ends_at = 0; ///< Unix seconds, both included; 0 leaves that open
    std::string alt_mission_id; ///< an easier one, for whoever is stuck
    bool enabled = true; ///< it may be that easier one

    int reward_coins = 0, reward_xp = 0;
    std::string reward_item_id;

    /// By which name `MissionEventTracker` counts it, wherever it is played; "" for what is no count.
    std::string counted_stat() const;
    bool is_active(std::string_view current_season_id, std::int64_t now) const;
    /// How many matches it takes at least; 0 when they are played without the back end.
    int least_matches() const;

    void read(Record& record);
    static std::vector<MissionDefinition> load_all();
};
using MissionCatalog = Catalog<MissionDefinition>;

/// Names that time of the period: "2027-01-05", "2027-W01", the season, or "" for what never begins anew. `day` counts
/// from 1970 on.
std::string period_key(MissionDefinition::Period period, std::int64_t day, const std::string& season_id);
/// The Monday of that day's week.
std::int64_t monday_of(std::int64_t day);
