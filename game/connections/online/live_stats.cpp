/*
 * Turns the back end's reply about online players, events and recent wins into a record, and words
 * its numbers for the player. The latest usable record is cached with the time it arrived, and
 * requests go through that cache, so several screens share one call. A poller asks on a timer, on
 * entering the tree and when the transport comes online, then emits what it gets.
 */
#include "game/connections/online/live_stats.h"
#include "engine/base/amount.h"
#include "engine/base/flow.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "game/connections/online/calls/backend_transport.h"

LiveRecord LiveStats::parse(const Json& response)
{
    LiveRecord record;
    if (!bool_in(response, "ok"))
        return record;
    record.ok = true;
    const Json& online = dictionary_in(response, "online");
    // A hidden or non-positive count leaves the defaults, so `show` implies a count above 0.
    if (const int count = int32_in(online, "count"); bool_in(online, "show") && count > 0)
        record.online = {true, count, int32_in(online, "inGame"), bool_in(online, "capped")};
    // is_object() is tested before value(), which throws on other types. A repeated id replaces
    // the earlier entry.
    for (const Json& event : list_in(response, "events"))
        if (const int participants = int32_in(event, "participants");
            event.is_object() && event.value("id", Json()).is_string() && bool_in(event, "show") && participants > 0)
            record.events[text_in(event, "id")] = {participants, bool_in(event, "capped")};
    const Json& feed = dictionary_in(response, "feed");
    if (bool_in(feed, "show"))
        for (const Json& entry : list_in(feed, "entries"))
            if (entry.is_object() && entry.value("agoS", Json()).is_number())
                record.feed.entries.push_back({text_in(entry, "name"), int32_in(entry, "agoS"), text_in(entry, "mode"),
                    text_in(entry, "eventId")});
    // Set from the entries that passed the check, so a feed marked as shown has at least one.
    record.feed.show = !record.feed.entries.empty();
    return record;
}

LiveRecord LiveStats::cached() const
{
    // -1 means that nothing was cached yet. An age of exactly 90,000 ms still counts as fresh.
    const bool is_fresh = _cache_at_msec >= 0 && tree().clock().milliseconds() - _cache_at_msec <= MAX_STALE_MSEC;
    return is_fresh ? _cache : LiveRecord();
}

Task<LiveRecord> LiveStats::fetch_async(Weak<BackendTransport> transport)
{
    const bool is_young = _cache_at_msec >= 0 && tree().clock().milliseconds() - _cache_at_msec < MIN_REFETCH_MSEC;
    if (is_young || _in_flight || !transport || !transport->is_authenticated())
        co_return cached();
    // Set before the wait, so that a caller who arrives meanwhile gets the cached record instead
    // of starting a second call.
    Raised in_flight(_in_flight);
    const LiveRecord record = parse(co_await transport->economy_rpc_async(std::string(RPC_LIVE_STATS)));
    in_flight.lower();
    // A failed reply leaves the cache and its time alone: the old record serves until it is stale,
    // and the next call may try again at once.
    if (!record.ok)
        co_return cached();
    _cache = record;
    _cache_at_msec = tree().clock().milliseconds();
    co_return record;
}

// ---------------------------------------------------------------------------------------------------------------------
// Texts for the player

std::string LiveStats::format_count(int n, bool capped)
{
    return amount_text(n) + (capped ? "+" : "");
}

std::string LiveStats::online_text(int n, bool capped)
{
    return tr("%s en ligne", format_count(n, capped));
}

std::string LiveStats::participants_text(int n, bool capped)
{
    return tr(n < 2 ? "%s joueur" : "%s joueurs", format_count(n, capped));
}

std::string LiveStats::ago_text(int seconds)
{
    if (seconds < 60)
        return tr("à l'instant");
    // Division rounds down: 3599 s gives 59 min, 7199 s gives 1 h.
    return seconds < 3600 ? tr("il y a %d min", seconds / 60) : tr("il y a %d h", seconds / 3600);
}

std::string LiveStats::feed_line(const LiveRecord::Win& entry)
{
    return tr("%s a gagné · %s", entry.name.empty() ? tr("Un joueur") : entry.name, ago_text(entry.ago_s));
}

// ---------------------------------------------------------------------------------------------------------------------

void LiveStatsPoller::ready()
{
    _timer.timeout.connect(this, [this] { refresh_async(); });
    if (auto* transport = find_service<BackendTransport>())
        transport->online_ready.connect(this, [this](bool success) {
            if (success)
                refresh_async();
        });
}

void LiveStatsPoller::enter()
{
    _timer.start(_interval_s, true, Pace::REAL);
    // The cached record goes out first, to fill the screen while the request runs.
    tree().defer(*this, [this] {
        if (const LiveRecord record = service<LiveStats>().cached(); record.ok)
            updated.emit(record);
        refresh_async();
    });
}

Task<> LiveStatsPoller::refresh_async()
{
    const LiveRecord record = co_await service<LiveStats>().fetch_async(find_service<BackendTransport>());
    // The node may have left the tree during the wait. Unlike above, a record with `ok` false is
    // emitted too, so listeners must check it.
    if (is_in_tree())
        updated.emit(record);
}
