/*
 * Turns the shared season definition and the tree's clock into what screens show. Nothing is
 * stored here, so each call reads them afresh.
 */
#include "game/prizes/season/season_manager.h"
#include "engine/base/translation.h"
#include "engine/files/assets.h"
#include "engine/scene/tree.h"

std::string SeasonManager::get_season_name() const
{
    return tr(season().display_name);
}

std::string SeasonManager::get_tagline() const
{
    return tr(season().theme_tagline);
}

std::string SeasonManager::get_countdown_text() const
{
    constexpr std::int64_t HOUR = 3600, DAY = 24 * HOUR;
    const std::int64_t left = get_seconds_until_end();
    // Whole days, then the whole hours of what remains: 100,000 s gives 1 day and 13,600 / 3,600 =
    // 3 hours.
    return tr("%dj %dh", left / DAY, left % DAY / HOUR);
}

std::string SeasonManager::get_key_art() const
{
    const std::string path = "pictures/season/" + season().id + ".png";
    return assets::exists(path) ? path : "";
}

bool SeasonManager::has_started() const
{
    return tree().clock().unix_seconds() >= season().starts_at;
}

std::int64_t SeasonManager::get_seconds_until_end() const
{
    return std::max<std::int64_t>(0, season().ends_at - tree().clock().unix_seconds());
}
