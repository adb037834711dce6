/*
 * Loads the current season from its config file and works out the rewards that follow the last
 * tier. `shared` passes the text of the file to `from_text`, which parses it and lets `read` fill
 * a season that starts with the defaults of the header. The result is kept for the rest of the
 * run, so a changed file needs a restart.
 */
#include "game/shared/goods/season_definition.h"
#include "engine/base/iso_text.h"
#include "engine/files/assets.h"
#include "engine/files/config_file.h"
#include "engine/files/record.h"

void SeasonDefinition::read(Record& record)
{
    std::string start, end;
    record.field("id", id);
    record.field("display_name", display_name);
    record.field("theme_tagline", theme_tagline);
    record.field("start_timestamp", start);
    record.field("end_timestamp", end);
    record.field("accent_color", accent_color);
    record.field("hero_reward_tier", hero_reward_tier, 0);
    int track = 0;
    record.field("hero_reward_track", track, 0, 1);
    // The file holds the track as a number: 1 is the premium one, 0 the free one.
    is_hero_reward_premium = track == 1;
    record.field("prestige_xp_step", prestige_xp_step, 0);
    record.field("prestige_reward_coins", prestige_reward_coins, 0);
    record.field("premium_price_gems", premium_price_gems, 0);
    // The dates are parsed to milliseconds, but the season keeps seconds.
    starts_at = iso_to_unix_ms(start) / 1000;
    ends_at = iso_to_unix_ms(end) / 1000;
    if (id.empty())
        record.fault("id vide");
    if (ends_at == 0)
        record.fault("end_timestamp n'est pas une date");
}

int SeasonDefinition::get_prestige_steps_reached(std::int64_t xp, int max_tier_xp) const
{
    // A step of 0 turns prestige off, which also keeps the division below from dividing by zero.
    const bool is_on = prestige_xp_step > 0 && prestige_reward_coins > 0;
    // Only whole steps count: with a last tier at 10000 and a step of 500, 11250 experience gives
    // 1250 / 500 = 2.
    return is_on && xp > max_tier_xp ? int((xp - max_tier_xp) / prestige_xp_step) : 0;
}

const SeasonDefinition& SeasonDefinition::shared()
{
    static const SeasonDefinition season = from_text(assets::read("resources/goods/season.cfg").value_or(""));
    return season;
}

SeasonDefinition SeasonDefinition::from_text(std::string_view text)
{
    SeasonDefinition season;
    const Json sections = parse_config(text).value_or(Json::object());
    Record("season", dictionary_in(sections, "")).read_into(season);
    return season;
}
