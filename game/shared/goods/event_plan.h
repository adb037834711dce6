#pragma once
#include "game/shared/goods/catalog.h"
#include <cstdint>
#include <string>

class Record;

/// An event that comes again and again: each weekend, or in turn with others from the season's start on.
struct EventPlan {
    /// For whoever reaches this many points.
    struct Tier {
        int points = 0;
        int coins = 0, xp = 0;
        std::string item; ///< of game/shared/goods
        void read(Record& record);
    };
    /// For the first ones at its end.
    struct Prize {
        int from = 1, to = 1;
        int gems = 0;
        void read(Record& record);
    };

    std::string id;
    std::string display_name, description; ///< French
    std::string theme_color; ///< "#D98A2E"
    /// Seconds from Monday's midnight UTC to its start and end; 0 for one that takes turns.
    std::int64_t starts_in_week = 0, ends_in_week = 0;
    int days = 0; ///< so long it lasts when it takes turns with others
    std::vector<std::string> arenas; ///< one after the other
    int points_per_win = 0, points_per_participation = 0;
    int max_counted_matches_per_day = 0;
    int match_party_size = 2;
    int people = 2; ///< at the table, at least
    std::vector<Tier> tiers;
    std::vector<Prize> ranks;

    void read(Record& record);
    static std::vector<EventPlan> load_all();
};
using EventPlans = Catalog<EventPlan>;

/// One time that it comes: the cup of that weekend.
struct PlannedEvent {
    const EventPlan* plan = nullptr;
    std::int64_t starts_at = 0, ends_at = 0; ///< Unix seconds
    std::string arena;

    /// "weekend_cup_20270108": nobody's points last until the next one.
    std::string id() const;
};
/// All that run at some time between `from` and `to`, the first one first.
std::vector<PlannedEvent> planned_events(std::int64_t from, std::int64_t to);
