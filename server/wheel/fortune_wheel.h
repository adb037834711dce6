#pragma once
#include "game/shared/goods/wheel_rules.h"
#include "server/economy/economy.h"
#include <array>

/// The wheel of fortune. What a spin brings is decided when the player asks for it, and paid when they claim it, after
/// having seen it.
class FortuneWheel {
public:
    explicit FortuneWheel(BackEnd& back_end);

    /// The wheel as this player sees it and their spins, in the form for clients.
    Json describe(const std::string& user_id);

    struct Spin {
        std::string refusal; ///< "" if the player could spin
        Json result; ///< in the form for clients
        bool is_replayed = false; ///< the player has used this request id before
    };
    /// `forced` is for testing: the key of a rarity, or "JACKPOT".
    Spin spin(const std::string& user_id, const std::string& request_id, std::string_view forced = "");
    /// What the player has won and not claimed yet, oldest first.
    Json unclaimed(const std::string& user_id) const;
    enum Claim { CLAIMED, ALREADY_CLAIMED, UNKNOWN };
    Claim claim(const std::string& user_id, const std::string& result_id);

    // Spins for watching an advertisement
    static constexpr int LEAST_SECONDS_WATCHED = 5;
    /// Returns the `nonce` for `complete_ad`, or "" if the player can't watch any more today.
    std::string begin_ad(const std::string& user_id);
    /// Returns why there is no spin, or "" if the player gets it now or has got it before.
    std::string complete_ad(const std::string& user_id, const std::string& nonce);

    /// Where spins come from, in the order in which they are used.
    enum Source { FREE, PASS, AD, EVENT };
    static constexpr std::array<const char*, 4> SOURCES{"free", "pass", "ad", "event"};

    // For testing
    void give_spins(const std::string& user_id, Source source, int count);
    /// As if the player had never spun the wheel.
    void reset(const std::string& user_id);

private:
    struct Stock {
        std::array<int, SOURCES.size()> spins{};
        int unlucky = 0; ///< results since the last good one
        std::int64_t free_day = 0, pass_day = 0; ///< daily spins are due for each `payment_day` after this one
    };
    Stock _stock_of(const std::string& user_id);
    void _store(const std::string& user_id, const Stock& stock);
    int _ads_left(const std::string& user_id, std::int64_t day) const;
    Json _reward_of(const WheelSegment& segment, const std::string& user_id, const std::vector<std::string>& waiting);
    std::vector<std::string> _looks_waiting(const std::string& user_id) const;

    BackEnd& _back_end;
    Database& _database;
    Economy& _economy;
};
