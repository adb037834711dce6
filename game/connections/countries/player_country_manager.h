#pragma once
#include "engine/base/flow.h"
#include "engine/scene/node.h"
#include "engine/scene/timer.h"
#include "game/connections/online/calls/records.h"
#include "game/interface/widgets/kit/country_flag.h"
#include <unordered_map>

/// The countries that players show next to their names.
///
/// The player's own country is stored in their account. Those of others are collected from all data that the game
/// receives. A screen that asks for a missing or outdated country gets what is known so far, and `country_changed` once
/// the back end has answered.
class PlayerCountryManager : public Node, public PlayerCountries {
public:
    static constexpr int REF_TTL_MS = 600'000; ///< a country is outdated after this time
    static constexpr int RETRY_BACKOFF_MS = 30'000;
    static constexpr double FLUSH_DELAY_SEC = 0.05; ///< collects the players for one request
    static constexpr std::size_t MAX_ENTRIES = 2000;

    std::string country_for(const std::string& user_id) override;
    Icon flag_icon(const std::string& country_code) override;
    /// Stores a player's country as the back end has sent it.
    void learn(const std::string& user_id, std::string_view raw_code);

    // The player's own country
    std::string my_country() const override;
    /// Returns "" if the player can change their country now, else "not_authenticated".
    std::string edit_block_reason() const;
    bool is_busy() const { return _busy; }
    /// An empty code removes the country. Errors: "busy", "invalid_country", "not_authenticated", "rate_limited",
    /// "network".
    Task<CallResult> set_my_country_async(std::string code);
    Signal<> my_country_changed;
    Signal<bool> busy_changed;

private:
    struct Entry {
        std::string code;
        std::int64_t at_ms = 0; ///< when the code was received; 0: out of date
    };

    void ready() override;
    std::int64_t _now() const; ///< in milliseconds since the start
    bool _is_due(const std::string& user_id) const;
    void _flush_soon();
    Task<> _flush();
    void _trim();
    void _learn_friends();
    void _learn_from_match_start();
    void _learn_from_lobby_state();
    void _sync_my_country();

    std::unordered_map<std::string, Entry> _countries;
    std::vector<std::string> _wanted; ///< players to include in the next request
    std::unordered_map<std::string, std::int64_t> _failed_until; ///< when to ask again, by user id
    Timer _next_flush;
    Generation _player;
    bool _flushing = false, _busy = false;
    std::string _last_my_country;
    std::unordered_map<std::string, Icon> _flags;
};
