#pragma once
#include "engine/base/geometry.h"
#include <string>

class Record;

/// A season: the texts of its pass, its dates, and what follows the last tier. Only the current one is stored.
struct SeasonDefinition {
    std::string id;
    std::string display_name, theme_tagline; ///< French
    std::int64_t starts_at = 0, ends_at = 0; ///< Unix seconds
    Color accent_color{1, 0.823529f, 0.121569f};
    int hero_reward_tier = 0; ///< the tier of the season's most important reward, 0 for none
    bool is_hero_reward_premium = false;

    int premium_price_gems = 500;
    /// After the last tier, each `prestige_xp_step` brings this many coins. 0 for none.
    int prestige_xp_step = 0, prestige_reward_coins = 0;
    /// Returns how many of these steps the player has reached. The last tier needs `max_tier_xp`.
    int get_prestige_steps_reached(std::int64_t xp, int max_tier_xp) const;

    void read(Record& record);
    /// Returns the current season, which is read once.
    static const SeasonDefinition& shared();
    /// Reads a season from the text of a record.
    static SeasonDefinition from_text(std::string_view text);
};
