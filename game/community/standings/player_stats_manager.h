#pragma once
#include "engine/base/flow.h"
#include "engine/scene/node.h"
#include "game/connections/online/calls/records.h"

/// Statistics of online matches. Only players with a full account have any.
class PlayerStatsManager : public Node {
public:
    bool is_available() const;

    // The player's own statistics. They are outdated after a match, so each screen that shows them refreshes them.
    /// Returns nullopt until they are known.
    const std::optional<PlayerStats>& get_my_stats() const { return _mine; }
    Task<> refresh_async();
    /// Returns the known statistics, or fetches them.
    Task<std::optional<PlayerStats>> fetch_my_stats_async();
    Signal<> stats_updated; ///< they have changed, or are no longer known

    /// Returns the statistics of any player. Errors: "account_required", "invalid_payload", "stats_private" and those
    /// of all requests.
    Task<PlayerStatsResult> fetch_stats_of_async(std::string user_id);

    /// "57.1 %" for 57.14; "—" for -1, an unknown rate.
    static std::string format_win_rate(double win_rate);
    /// "1er", "2e"; "—" for 0.
    static std::string format_placement(int placement);

private:
    void ready() override;
    Task<> _refresh();
    void _forget();

    std::optional<PlayerStats> _mine;
    OneFlight<> _refreshing;
};
