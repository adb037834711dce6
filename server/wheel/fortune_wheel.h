#pragma once
#include "game/shared/goods/wheel_rules.h"
#include "server/economy/economy.h"
#include <array>

/// The wheel of fortune. What a spin brings is decided when it is asked for, and the player's once he claims it, after
/// he has seen it.
class FortuneWheel {
public:
    explicit FortuneWheel(BackEnd& back_end);

    /// The wheel as it is for him, with what he has of spins, as games read it.
    Json describe(const std::string& user_id);

    struct Spin {
        std::string refusal; ///< "" when all went well
        Json result; ///< as games read it
        bool is_replayed = false; ///< he has asked by that id before
    };
    Spin spin(const std::string& user_id, const std::string& request_id, std::string_view forced = "");
    /// What he has won and not claimed yet, the oldest first.
    Json unclaimed(const std::string& user_id) const;
    enum Claim { CLAIMED, ALREADY_CLAIMED, UNKNOWN };
    Claim claim(const std::string& user_id, const std::string& result_id);

    // A spin for watching an advertisement
    static constexpr int LEAST_SECONDS_WATCHED = 5;
    /// What `complete_ad` wants to be shown; "" when he may watch none today.
    std::string begin_ad(const std::string& user_id);
    /// Why it brings no spin; "" when it does, or has done.
    std::string complete_ad(const std::string& user_id, const std::string& nonce);

    /// Where spins come from, in the order in which they are used up.
    enum Source { FREE, PASS, AD, EVENT };
    static constexpr std::array<const char*, 4> SOURCES{"free", "pass", "ad", "event"};

    // For trying things out
    void give_spins(const std::string& user_id, Source source, int count);
    /// As if he had never turned it.
    void reset(const std::string& user_id);

private:
    struct Stock {
        std::array<int, SOURCES.size()> spins{};
        int without = 0; ///< of `WheelLuck`
        std::int64_t free_day = 0, pass_day = 0; ///< up to which he has got his daily ones
    };
    Stock _stock_of(const std::string& user_id);
    void _keep(const std::string& user_id, const Stock& stock);
    int _ads_left(const std::string& user_id, std::int64_t day) const;
    Json _reward_of(const WheelSegment& segment, const std::string& user_id, const std::vector<std::string>& waiting);
    std::vector<std::string> _looks_waiting(const std::string& user_id) const;

    BackEnd& _back_end;
    Database& _database;
    Economy& _economy;
};
