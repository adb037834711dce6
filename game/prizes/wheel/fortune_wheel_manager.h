#pragma once
#include "engine/base/flow.h"
#include "engine/scene/node.h"
#include "engine/scene/timer.h"
#include "game/home/menus/home/wheel_news.h"
#include "game/prizes/wheel/wheel_journal.h"

/// The wheel of fortune: what it looks like, the player's spins, and their results. The back end counts the spins and
/// decides the results.
///
/// A spin only returns what was won. The player receives it once they have seen it: the screen that reveals the result
/// calls `finalize`. Results that haven't been revealed yet are in `unrevealed_transactions`.
class FortuneWheelManager : public Node, public WheelNews {
public:
    static constexpr std::string_view DEFAULT_WHEEL_ID = "daily_wheel";
    static constexpr double SPIN_RETRY_DELAY_SEC = 0.8;
    static constexpr int SPIN_NETWORK_RETRIES = 2;

    // The wheel, as last reported by the back end
    /// Returns null if there is no such wheel. If none has the default id, that id stands for the first wheel.
    WheelPtr get_wheel(std::string_view wheel_id = DEFAULT_WHEEL_ID) const;
    bool is_online() const { return _is_online; }
    bool is_refreshing() const { return _refreshing.is_running(); }
    bool has_spin_available(std::string_view wheel_id = DEFAULT_WHEEL_ID) const;
    bool has_free_spin_available() const override;
    /// Returns 0 if that time has passed or isn't set.
    int seconds_until(std::int64_t server_ms) const;
    /// Returns false on failure. Calls made while a request is running share its result.
    Task<bool> refresh_async();

    // Spinning. `error` is a code, or "" on success.
    struct Spin {
        std::string error;
        WheelResult result;
    };
    Task<Spin> spin_async(std::string wheel_id = std::string(DEFAULT_WHEEL_ID));
    Signal<const WheelResult&> spin_resolved;
    struct AdSpin {
        std::string error, nonce;
    };
    /// Call before the player watches an advertisement for a spin.
    Task<AdSpin> begin_ad_spin_async(std::string wheel_id = std::string(DEFAULT_WHEEL_ID));
    /// Shows the advertisement. If the player watches it to the end, calls `complete_ad_spin_async` and returns the
    /// error, even if the screen that has offered the advertisement is gone by then.
    Task<std::string> watch_ad_async(std::string wheel_id, std::string nonce);
    /// Call after the advertisement. Returns the error. If the connection is lost, the player gets the spin once it is
    /// back.
    Task<std::string> complete_ad_spin_async(std::string wheel_id, std::string nonce);
    /// Returns the message for the player: a title and, on the next line, some advice.
    static std::string error_message(const std::string& code);

    // Results
    std::vector<std::string> unrevealed_transactions() const override { return _journal.unrevealed(); }
    /// The number of results that only a newer version of the game can hand over.
    int blocked_count() const { return _journal.blocked_count(); }
    /// Returns nullopt if there is no such transaction.
    std::optional<WheelResult> describe_transaction(const std::string& transaction_id);
    struct Grant {
        std::string error;
        WheelResult result;
        WheelReward reward; ///< what the player receives
        bool is_duplicate = false; ///< the player already had what they won
    };
    /// Call when the player sees the result: hands over the reward. Further calls return the same, but pay nothing.
    Grant finalize(const std::string& transaction_id);
    /// The transaction, what the player received, and `WheelJournal::Entry::outcome`.
    Signal<std::string, const WheelReward&, std::string> reward_granted;
    /// Tells the back end which results the player has seen.
    Task<> flush_acks_async();

    void track(std::string_view event, const Json& params = Json::object()) const;

    // For debugging. The error is "DEBUG_DISABLED" unless the back end allows this.
    static constexpr int SIM_CHUNK = 20'000;
    std::string debug_force_next; ///< "EPIC" or "JACKPOT": the result of the next spin
    bool is_debug_server() const { return _is_debug_server; }
    Task<Json> debug_grant_spins_async(
        int count, std::string source = "EVENT", std::string wheel_id = std::string(DEFAULT_WHEEL_ID));
    Task<Json> debug_reset_async(std::string wheel_id = std::string(DEFAULT_WHEEL_ID));
    /// Returns a `report` on that many simulated spins.
    Task<Json> debug_simulate_async(
        int count, bool with_pity = false, std::string wheel_id = std::string(DEFAULT_WHEEL_ID));
    Signal<int, int> debug_simulation_progress; ///< done, total
    static Json merge_simulation_reports(const Json& a, const Json& b);
    static std::string format_simulation_report(const Json& report);

private:
    void ready() override;
    void _load();
    void _save() const;
    void _forget_other_player();
    void _go_offline();
    void _sync_clock(std::int64_t server_ms);
    std::int64_t _server_now_ms() const;
    Task<bool> _refresh();
    void _apply_state(const Json& reply, std::vector<std::string> unseen);
    void _apply_wheel(const Json& description);
    /// Retries if the network fails. This is safe, as the back end carries out each of these requests only once.
    Task<Json> _with_retries(std::function<Task<Json>()> ask);
    Task<> _acknowledge();
    Task<> _claim_watched_ads();
    Task<Json> _debug(Json wish);

    std::string _owner; ///< the player to whom all this belongs
    std::vector<WheelPtr> _wheels;
    WheelJournal _journal;
    bool _is_online = false, _is_spin_in_flight = false, _is_debug_server = false;
    std::int64_t _server_ms = 0, _synced_at_ms = 0; ///< the second is 0 until the server's time is known
    Json _watched_ads = Json::object(); ///< advertisements that still owe a spin: nonce, wheel id
    std::int64_t _ad_counts_from_ms = 0; ///< when the current advertisement will have been watched for long enough
    int _changes = 0; ///< how often a reply has changed the number of spins
    OneFlight<bool> _refreshing;
    OneFlight<> _acknowledging;
    Timer _next_try; ///< needed because a lost reply doesn't always interrupt the connection
};
