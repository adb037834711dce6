#pragma once
#include "engine/base/flow.h"
#include "engine/scene/node.h"
#include "engine/scene/timer.h"
#include "game/home/menus/home/wheel_news.h"
#include "game/prizes/wheel/wheel_journal.h"

/// The wheel of fortune. The back end counts the player's spins and decides each of them; here is what the wheel looks
/// like, and what it has brought.
///
/// A spin only tells what is won. It is the player's once he has seen it: whoever shows it calls `finalize` then. What
/// nobody has shown waits among `unrevealed_transactions`.
class FortuneWheelManager : public Node, public WheelNews {
public:
    static constexpr std::string_view DEFAULT_WHEEL_ID = "daily_wheel";
    static constexpr double SPIN_RETRY_DELAY_SEC = 0.8;
    static constexpr int MOST_TRIES = 3;

    // The wheel, as it was told last
    /// Nothing before any is known. Whoever asks for the daily one gets the first there is.
    WheelPtr get_wheel(std::string_view wheel_id = DEFAULT_WHEEL_ID) const;
    bool is_online() const { return _is_online; }
    bool is_refreshing() const { return _refreshing.is_running(); }
    bool has_spin_available(std::string_view wheel_id = DEFAULT_WHEEL_ID) const;
    bool has_free_spin_available() const override;
    /// 0 when it is past, or no time at all.
    int seconds_until(std::int64_t server_ms) const;
    /// Gives whether it succeeded. Whoever asks while one is under way shares it.
    Task<bool> refresh_async();

    // Spinning. `error` is a code, "" when all went well.
    struct Spin {
        std::string error;
        WheelResult result;
    };
    Task<Spin> spin_async(std::string wheel_id = std::string(DEFAULT_WHEEL_ID));
    Signal<const WheelResult&> spin_resolved;
    struct AdSpin {
        std::string error, nonce;
    };
    /// Before an advertisement is watched for a spin.
    Task<AdSpin> begin_ad_spin_async(std::string wheel_id = std::string(DEFAULT_WHEEL_ID));
    /// After it; gives the error. When the line is cut, the spin comes as soon as there is one again.
    Task<std::string> complete_ad_spin_async(std::string wheel_id, std::string nonce);
    /// What the player reads: a title and, below it, what helps.
    static std::string error_message(const std::string& code);

    // What was won
    std::vector<std::string> unrevealed_transactions() const override { return _journal.unrevealed(); }
    int blocked_count() const { return _journal.blocked_count(); }
    /// Nothing when there is none.
    std::optional<WheelResult> describe_transaction(const std::string& transaction_id);
    struct Grant {
        std::string error;
        WheelResult result;
        WheelReward reward; ///< what he gets
        bool is_duplicate = false; ///< he had the one that he has won
    };
    /// He sees it now, and it is his. Asked again, it gives the same and pays nothing.
    Grant finalize(const std::string& transaction_id);
    Signal<std::string, const WheelReward&> reward_granted; ///< transaction, what he got
    /// Tells the back end what he has seen.
    Task<> flush_acks_async();

    void track(std::string_view event, const Json& params = Json::object()) const;

    // For trying things out, where the back end allows it; else "DEBUG_DISABLED"
    static constexpr int SIM_CHUNK = 20'000;
    std::string debug_force_next; ///< "EPIC" or "JACKPOT": what the next spin brings
    bool is_debug_server() const { return _is_debug_server; }
    Task<Json> debug_grant_spins_async(
        int count, std::string source = "EVENT", std::string wheel_id = std::string(DEFAULT_WHEEL_ID));
    Task<Json> debug_reset_async(std::string wheel_id = std::string(DEFAULT_WHEEL_ID));
    /// Gives a `report` of that many results.
    Task<Json> debug_simulate_async(
        int count, bool with_pity = false, std::string wheel_id = std::string(DEFAULT_WHEEL_ID));
    Signal<int, int> debug_simulation_progress; ///< done, in all
    static Json merge_simulation_reports(const Json& a, const Json& b);
    static std::string format_simulation_report(const Json& report);

private:
    void ready() override;
    void _load();
    void _save() const;
    void _forget_others();
    void _go_offline();
    void _sync_clock(std::int64_t server_ms);
    std::int64_t _server_now_ms() const;
    Task<bool> _refresh();
    void _take_state(const Json& reply, std::vector<std::string> known);
    void _take_wheel(const Json& told);
    /// Asks again when the line was cut: whatever is asked here happens once.
    Task<Json> _insist(std::function<Task<Json>()> ask);
    Task<> _acknowledge();
    Task<> _claim_watched_ads();
    Task<Json> _debug(Json wish);

    std::string _owner; ///< whose all this is
    std::vector<WheelPtr> _wheels;
    WheelJournal _journal;
    bool _is_online = false, _is_spinning = false, _is_debug_server = false;
    std::int64_t _server_ms = 0, _synced_at_ms = 0; ///< the other one 0 before the first word of this run
    Json _watched_ads = Json::object(); ///< nonces of those that have brought no spin yet, with their wheels
    std::int64_t _ad_counts_from_ms = 0; ///< when the one that was begun last has been watched for long enough
    OneFlight<bool> _refreshing;
    OneFlight<> _acknowledging;
    Timer _next_try; ///< the line may not have noticed that an answer got lost
};
