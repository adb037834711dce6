/*
 * A single endless loop keeps a video loaded, and `request_ad` talks to it through two signals:
 * `_wanted` wakes the loop, and `_loaded` carries the result of each attempt back. If the network
 * can't be initialised, the loop never starts and requests run into their timeout unless the
 * network is ready anyway.
 */
#include "game/prizes/ads/watching/rewarded_ad_broker.h"
#include "engine/base/flow.h"
#include "engine/files/record.h"
#include "engine/scene/within.h"
#include "game/connections/online/public_site.h"
#include "game/prizes/ads/watching/ad_network.h"
#include <cmath>

void AdNetworkKeys::read(Record& from)
{
    from.field("sdk_key", sdk_key);
    from.field("ad_unit_id", ad_unit_id);
}

void RewardedAdBroker::ready()
{
    _keep_one_ready();
}

Task<> RewardedAdBroker::_keep_one_ready()
{
    auto& network = service<AdNetwork>();
    const std::string site = PublicSite::load().site;
    if (!co_await network.initialise(
            load_record<AdNetworkKeys>("resources/ads/ad_network"), site.empty() ? "" : site + "/confidentialite/"))
        co_return;
    for (int failures = 0;;) {
        const bool has_video = network.is_ready() || co_await network.load();
        _loaded.emit(has_video);
        // The wait after one failure is 2 seconds, after two 4, and from the sixth on 64, unless a
        // request ends it sooner.
        failures = has_video ? 0 : failures + 1;
        if (has_video)
            co_await _wanted;
        else
            co_await within(std::min(std::exp2(failures), MAX_PRELOAD_BACKOFF_SECONDS), _wanted, Pace::REAL);
    }
}

Task<std::optional<bool>> RewardedAdBroker::request_ad()
{
    if (_is_pending)
        co_return std::nullopt;
    const Raised pending(_is_pending);
    auto& network = service<AdNetwork>();
    if (!network.is_ready()) {
        // Listening begins before `_wanted` is emitted, so that an immediate answer isn't missed.
        const Task<std::optional<bool>> loaded = within(load_timeout_seconds, _loaded, Pace::REAL);
        _wanted.emit();
        if (!(co_await loaded).value_or(false))
            co_return std::nullopt;
    }
    const bool has_earned = co_await network.show();
    _wanted.emit(); // the next one
    co_return has_earned;
}
