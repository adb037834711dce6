#pragma once
#include "engine/base/flow.h"
#include "engine/scene/node.h"
#include "engine/scene/timer.h"
#include "game/connections/online/calls/records.h"
#include "game/interface/widgets/kit/country_flag.h"
#include <unordered_map>

/// Which country each player shows beside his name.
///
/// The player's own stands on his account. Those of others are learnt from all that passes through the game; a screen
/// that asks for one that is missing or old gets what is known, and `country_changed` when the back end has answered.
class PlayerCountryManager : public Node, public PlayerCountries {
public:
    static constexpr int REF_TTL_MS = 600'000, RETRY_BACKOFF_MS = 30'000;
    static constexpr double FLUSH_DELAY_SEC = 0.05;
    static constexpr std::size_t MAX_ENTRIES = 2000;

    std::string country_for(const std::string& user_id) override;
    Icon flag_of(const std::string& country_code) override;
    /// What the back end has told of a player.
    void learn(const std::string& user_id, std::string_view raw_code);

    // The player's own
    std::string my_country() const override;
    /// "" when he may choose, else "not_authenticated".
    std::string edit_block_reason() const;
    bool is_busy() const { return _is_busy; }
    /// None for an empty code. Errors: "busy", "invalid_country", "not_authenticated", "rate_limited", "network".
    Task<CallResult> set_my_country_async(std::string code);
    Signal<> my_country_changed;
    Signal<bool> busy_changed;

private:
    struct Entry {
        std::string code;
        std::int64_t at_ms = 0; ///< when it was learnt; 0: long ago
    };

    void ready() override;
    std::int64_t _now() const;
    bool _is_due(const std::string& user_id) const;
    void _ask_soon();
    Task<> _ask();
    void _trim();
    void _learn_friends();
    void _learn_from_match_start();
    void _learn_from_lobby_state();
    void _sync_my_country();

    std::unordered_map<std::string, Entry> _countries;
    std::vector<std::string> _wanted; ///< players to ask for next
    std::unordered_map<std::string, std::int64_t> _failed_until;
    Timer _next_question;
    Generation _player;
    bool _is_asking = false, _is_busy = false;
    std::string _last_my_country;
    std::unordered_map<std::string, Icon> _flags;
};
