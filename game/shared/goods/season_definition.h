#pragma once
#include "engine/base/geometry.h"
#include <string>

class Record;

/// A season: what its pass is called, when it runs, what comes after its last tier. The next one takes its place in the
/// record.
struct SeasonDefinition {
    std::string id;
    std::string display_name, theme_tagline; ///< French
    std::int64_t starts_at = 0, ends_at = 0; ///< Unix seconds
    Color accent_color{1, 0.823529f, 0.121569f};
    int hero_reward_tier = 0; ///< what it is known by; 0 for none
    bool is_hero_reward_premium = false;

    int premium_price_gems = 500;
    /// After the last tier, so much experience brings so many coins, again and again; 0 for none.
    int prestige_xp_step = 0, prestige_reward_coins = 0;
    /// How often that can be had by now, when all tiers take `max_xp`.
    int prestige_steps(std::int64_t xp, int max_xp) const;

    void read(Record& record);
    /// The one that runs, read once.
    static const SeasonDefinition& shared();
    /// From the text of such a record.
    static SeasonDefinition from_text(std::string_view text);
};
