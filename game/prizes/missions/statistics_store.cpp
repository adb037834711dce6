/*
 * Loads the counts once, on construction, and then works in memory. Increments reach the disk only
 * through `save`, while a reset is written at once.
 */
#include "game/prizes/missions/statistics_store.h"
#include "engine/base/log.h"
#include "engine/files/folder.h"
#include <limits>

static constexpr char SAVE_PATH[] = "stats.json";

StatisticsStore::StatisticsStore()
{
    const auto saved = user_folder().read_json(SAVE_PATH);
    if (!saved)
        return;
    if (!saved->contains("stats"))
        log_warning("StatisticsStore: '{}' sans section 'stats' valide, réinitialisation.", SAVE_PATH);
    const Json& counts = dictionary_in(*saved, "stats");
    // Negative saved counts become 0. `increment_many` relies on this, because subtracting a
    // negative count from the largest int would overflow.
    for (const auto& [stat, count] : counts.items())
        _counts[stat] = std::max(0, int32_in(counts, stat));
}

void StatisticsStore::increment_many(const std::vector<std::string>& stats, int amount)
{
    for (const std::string& stat : stats) {
        int& count = _counts[stat];
        // A new counter starts at 0, and a full one stops at the largest int: if it is 2 below
        // that, adding 5 adds only 2.
        count += std::min(amount, std::numeric_limits<int>::max() - count);
    }
}

int StatisticsStore::get_stat(const std::string& stat, int otherwise) const
{
    const auto found = _counts.find(stat);
    return found == _counts.end() ? otherwise : found->second;
}

void StatisticsStore::save() const
{
    user_folder().write_json(SAVE_PATH, {{"version", 1}, {"stats", _counts}});
}

void StatisticsStore::reset_session()
{
    _counts.clear();
    save();
}
