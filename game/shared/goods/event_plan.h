#pragma once
#include "game/shared/goods/catalog.h"
#include <cstdint>
#include <string>

class Record;

// Why a match doesn't count for its event. The game has a text of its own for each of these reasons.
inline constexpr std::string_view SKIPPED_TOO_FEW_HUMANS = "too_few_humans", SKIPPED_DAILY_CAP = "daily_cap",
                                  SKIPPED_HARDLY_PLAYED = "hardly_played";

/// A recurring event. It takes place either each week or in rotation with others, from the start of the season.
struct EventPlan {
    /// The reward for reaching this many points.
    struct Tier {
        int points = 0;
        int coins = 0, xp = 0;
        std::string item; ///< the id of a Good
        void read(Record& record);
    };
    /// The reward for the places `from` to `to` at the end.
    struct Prize {
        int from = 1, to = 1;
        int gems = 0;
        void read(Record& record);
    };

    std::string id;
    std::string display_name, description; ///< French
    std::string theme_color; ///< "#D98A2E"
    /// Seconds from Monday 00:00 UTC to the start and the end. 0 for an event in rotation.
    std::int64_t starts_in_week = 0, ends_in_week = 0;
    int days = 0; ///< the duration of an event in rotation, 0 for a weekly one
    std::vector<std::string> arenas; ///< used one after the other
    int points_per_win = 0, points_per_participation = 0;
    int max_counted_matches_per_day = 0;
    int match_party_size = 2; ///< seats in each match
    int people = 2; ///< a match only counts if at least this many of the seats are people
    std::vector<Tier> tiers;
    std::vector<Prize> ranks;

    void read(Record& record);
    static std::vector<EventPlan> load_all();
};
using EventPlans = Catalog<EventPlan>;

/// A single occurrence of an event, such as the cup of one weekend.
struct PlannedEvent {
    const EventPlan* plan = nullptr;
    std::int64_t starts_at = 0, ends_at = 0; ///< Unix seconds
    std::string arena;

    /// Returns an id with the date of the start, such as "weekend_cup_20270108": points only count for one occurrence.
    std::string id() const;
};
/// Returns all events that run at any time between `from` and `to`, sorted by their start.
std::vector<PlannedEvent> planned_events(std::int64_t from, std::int64_t to);
