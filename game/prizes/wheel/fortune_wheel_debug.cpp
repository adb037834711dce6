/*
 * Sends debug commands for the fortune wheel to the backend and processes simulated spins. Each
 * command goes through `_debug`, which refuses unless the server is a debug one and applies any
 * wheel state that comes back. Long simulations are split into chunks, whose reports are merged
 * into one that can then be formatted as text.
 */
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "game/connections/online/calls/backend_transport.h"
#include "game/prizes/wheel/fortune_wheel_manager.h"

// Takes `wish` by value so that the coroutine owns it while suspended; callers pass temporaries.
Task<Json> FortuneWheelManager::_debug(Json wish)
{
    if (!_is_debug_server)
        co_return Json{{"ok", false}, {"error", "DEBUG_DISABLED"}};
    Json reply = co_await service<BackendTransport>().fortune_wheel_debug_async(std::move(wish));
    if (const Json& wheel = dictionary_in(reply, "wheel"); !wheel.empty()) {
        // Applied before the signal, so listeners read the new state.
        _apply_wheel(wheel);
        state_changed.emit();
    }
    co_return reply;
}

Task<Json> FortuneWheelManager::debug_grant_spins_async(int count, std::string source, std::string wheel_id)
{
    return _debug({{"action", "grant_spins"}, {"wheel_id", wheel_id}, {"source", source}, {"count", count}});
}

Task<Json> FortuneWheelManager::debug_reset_async(std::string wheel_id)
{
    return _debug({{"action", "reset"}, {"wheel_id", wheel_id}});
}

Task<Json> FortuneWheelManager::debug_simulate_async(int count, bool with_pity, std::string wheel_id)
{
    Json report = Json::object();
    // With chunks of 1000, a count of 2500 would send 1000, 1000 and 500. A failed chunk ends the
    // run and returns its reply without the partial report.
    for (int done = 0; done < count;) {
        const int next = std::min(SIM_CHUNK, count - done);
        const Json reply = co_await _debug(
            {{"action", "simulate"}, {"wheel_id", wheel_id}, {"count", next}, {"with_pity", with_pity}});
        if (!bool_in(reply, "ok"))
            co_return reply;
        report = merge_simulation_reports(report, dictionary_in(reply, "report"));
        done += next;
        debug_simulation_progress.emit(done, count);
    }
    co_return Json{{"ok", true}, {"report", report}};
}

static int _count_of(const Json& entries, const char* key, const Json& id)
{
    for (const Json& entry : entries)
        if (entry.is_object() && entry.value(key, Json()) == id)
            return int32_in(entry, "count");
    // An entry missing from the second report adds nothing to the total.
    return 0;
}

Json FortuneWheelManager::merge_simulation_reports(const Json& a, const Json& b)
{
    // The first chunk is merged into an empty report and so passes through unchanged.
    if (a.empty())
        return b;
    Json merged = a;
    const std::int64_t spins = int_in(a, "spins") + int_in(b, "spins");
    merged["spins"] = spins;
    double chi_square = 0;
    for (const auto& [list, key] : {std::pair("rarities", "rarity"), {"segments", "id"}, {"jackpotPool", "rewardId"}})
        for (Json& entry : merged[list]) {
            const int count = int32_in(entry, "count") + _count_of(list_in(b, list), key, entry[key]);
            entry["count"] = count;
            // The minimum of 1 avoids dividing by zero when there are no spins.
            entry["observed"] = double(count) / double(std::max<std::int64_t>(1, spins));
            // Recomputed from total counts, because the chunks' own values can't simply be added.
            // With 0.25 configured, 400 spins and 110 hits, 100 are expected and the term is 1.
            if (const double expected = real_in(entry, "configured") * double(spins); expected > 0)
                chi_square += (count - expected) * (count - expected) / expected;
        }
    merged["chiSquare"] = chi_square;
    return merged;
}

std::string FortuneWheelManager::format_simulation_report(const Json& report)
{
    std::string text = tr(
        "%d tours%s — configuré / observé", int_in(report, "spins"), bool_in(report, "withPity") ? " (avec pity)" : "");
    // Shares are stored as fractions, so 0.05 prints as 5.00 %; the fixed widths align the
    // columns.
    for (const Json& entry : list_in(report, "rarities"))
        text += fmt::format("\n  {:<11} {:6.2f} %  /  {:6.2f} %",
            Rarity::display_name(Rarity::from_key(text_in(entry, "rarity"))), real_in(entry, "configured") * 100,
            real_in(entry, "observed") * 100);
    return text + "\n"
        + tr("  chi² = %.2f (ddl %d)", real_in(report, "chiSquare"), int32_in(report, "degreesOfFreedom"));
}
