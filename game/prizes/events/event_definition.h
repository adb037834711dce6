#pragma once
#include "engine/base/geometry.h"
#include "engine/base/json.h"

/// A condition for taking part in an event.
struct EventAccessRule {
    std::string rule_type = "NONE"; ///< "MIN_BATTLE_PASS_TIER", "MIN_COINS_BALANCE"; any other is always met
    int int_param = 0; ///< the tier or the number of coins that is required
    std::string label;

    /// Returns "Nécessite 50 pièces", in the player's language, or "" for a rule that is always met.
    std::string resolved_label() const;
};

/// What players get for a number of points.
struct EventRewardDefinition {
    enum Kind { COINS, XP, COSMETIC };

    std::string tier_id; ///< identifies the reward in a claim
    int points_required = 0;
    Kind kind = COINS;
    int amount = 0; ///< of coins or experience
    std::string item_id; ///< of game/shared/goods
    int bonus_coins = 0; ///< in addition to an item
    std::string label;
    int rarity = 0; ///< a value of `Rarity`

    /// "15 pièces", in the player's language.
    std::string resolved_label() const;
};

struct EventSponsorDefinition {
    enum Tier { PRIMARY, OFFICIAL, PARTNER };

    std::string sponsor_name;
    Tier tier = PARTNER;
    int display_order = 0;
    std::string logo_url, banner_url;
    std::string click_url; ///< opened by a tap

    /// Only https addresses are opened.
    bool is_openable() const { return click_url.starts_with("https://"); }
};

/// What each player from `rank_from` to `rank_to` gets at the end. The winner has rank 1.
struct EventRankReward {
    int rank_from = 0, rank_to = 0;
    std::string label;
    int coins = 0, gems = 0, xp = 0;
    std::string item_id;
};

/// An event: for some days, matches bring points, and points bring rewards.
struct EventDefinition {
    enum EventType { TOURNAMENT, CHALLENGE, SEASONAL, COMMUNITY, SPONSORED };
    enum Status { UPCOMING, ACTIVE, ENDED };

    std::string id;
    std::string display_name, description; ///< French, unless a player has written them
    EventType event_type = CHALLENGE;
    std::int64_t starts_at = 0, ends_at = 0; ///< Unix seconds, both included
    Color theme_color{1, 0.823529f, 0.121569f};
    std::string banner_url;
    std::string arena_skin_id; ///< the scenery around the board

    std::vector<EventAccessRule> access_rules; ///< all of them must be met
    int match_party_size = 4;
    int people = 0; ///< a match only counts if at least this many of the players are people
    int points_per_win = 0, points_per_participation = 0;
    int max_counted_matches_per_day = 0; ///< 0 for no limit; days are in UTC
    std::vector<EventRewardDefinition> rewards;
    std::vector<EventRankReward> rank_rewards;
    std::vector<EventSponsorDefinition> sponsors;

    /// The back end's data on a tournament that a player has organised; empty for all other events.
    Json community = Json::object();
    bool is_community() const { return !community.empty(); }
    bool is_community_member() const { return bool_in(community, "is_member") || is_community_organizer(); }
    bool is_community_organizer() const { return bool_in(community, "is_organizer"); }
    bool is_community_private() const { return text_in(community, "visibility") != "PUBLIC"; }

    /// Returns the first primary sponsor, or null if there is none.
    const EventSponsorDefinition* primary_sponsor() const;
    /// Translated into the player's language, except for texts that players have written.
    std::string shown_name() const;
    std::string shown_description() const;
    /// Returns the faults of the definition, in French, for its author.
    std::vector<std::string> validate() const;
};
