#pragma once
#include "engine/base/flow.h"
#include "engine/scene/node.h"
#include "game/connections/online/calls/records.h"

/// The figures of online matches. Only a full account has any.
class PlayerStatsManager : public Node {
public:
    bool is_available() const;

    // The player's own; a match that ends makes them old, and whoever shows them next asks anew
    /// Nothing while they are not known.
    const std::optional<PlayerStats>& get_my_stats() const { return _mine; }
    Task<> refresh_async();
    /// Those that are known, else asks.
    Task<std::optional<PlayerStats>> fetch_my_stats_async();
    Signal<> stats_updated; ///< they are others now, or gone

    /// Of any player. Errors: "account_required", "invalid_payload", "stats_private" and those of every call.
    Task<PlayerStatsResult> fetch_stats_of_async(std::string user_id);

    /// "57.1 %"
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
