/*
 * Keeps the player's own statistics in _mine and fetches those of others without storing them. A
 * new connection, a change of player or the end of a match drops _mine, and nothing is fetched
 * again until someone calls refresh_async or fetch_my_stats_async. Both _forget and _refresh emit
 * stats_updated after changing _mine, so listeners must expect nullopt.
 */
#include "game/community/standings/player_stats_manager.h"
#include "engine/base/amount.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "game/connections/online/calls/backend_transport.h"
#include "game/ludo/match/game_events.h"

void PlayerStatsManager::ready()
{
    auto& transport = service<BackendTransport>();
    transport.socket_connected.connect(this, &PlayerStatsManager::_forget);
    transport.player_changed.connect(this, &PlayerStatsManager::_forget);
    service<GameEvents>().game_over.connect(this, [this] {
        if (_mine)
            _forget();
    });
}

bool PlayerStatsManager::is_available() const
{
    const auto& transport = service<BackendTransport>();
    return transport.is_authenticated() && !transport.is_guest();
}

void PlayerStatsManager::_forget()
{
    _mine.reset();
    stats_updated.emit();
}

Task<> PlayerStatsManager::refresh_async()
{
    // Overlapping calls join one run of _refresh. A guest or signed-out player has no statistics,
    // so any that are left are dropped.
    if (is_available())
        co_await _refreshing.join([this] { return _refresh(); });
    else if (_mine)
        _forget();
}

Task<> PlayerStatsManager::_refresh()
{
    auto& transport = service<BackendTransport>();
    std::string asked_for;
    PlayerStatsResult result;
    do { // repeat if another player has signed in in the meantime
        asked_for = transport.get_user_id();
        result = co_await transport.fetch_player_stats_async();
    } while (asked_for != transport.get_user_id() && is_available());
    // The loop also ends when the new player has no full account; the answer then belongs to
    // someone else and is discarded. After a failed request, the former statistics stay.
    if (!result.ok || asked_for != transport.get_user_id())
        co_return;
    _mine = result.stats;
    stats_updated.emit();
}

Task<std::optional<PlayerStats>> PlayerStatsManager::fetch_my_stats_async()
{
    // The result is still nullopt if the refresh fails or there is no full account.
    if (!_mine)
        co_await refresh_async();
    co_return _mine;
}

Task<PlayerStatsResult> PlayerStatsManager::fetch_stats_of_async(std::string user_id)
{
    // This check and the next answer with a failed result without sending a request.
    if (!is_available())
        co_return PlayerStatsResult{{false, service<BackendTransport>().account_trouble()}};
    if (user_id.empty())
        co_return PlayerStatsResult{{false, "invalid_payload"}};
    co_return co_await service<BackendTransport>().fetch_player_stats_async(std::move(user_id));
}

std::string PlayerStatsManager::format_win_rate(double win_rate)
{
    return win_rate < 0 ? "—" : tr("%s %%", decimal_text(win_rate, 1));
}

std::string PlayerStatsManager::format_placement(int placement)
{
    if (placement <= 0)
        return "—";
    // The whole ordinal goes through tr, so a translation replaces the number and its ending
    // together.
    return tr(placement == 1 ? "1er" : fmt::format("{}e", placement));
}
