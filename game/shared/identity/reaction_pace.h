#pragma once
#include <algorithm>
#include <array>
#include <cstdint>
#include <vector>

/// Limits how often a player can react in a match, so that it doesn't annoy others. The game follows these limits, and
/// the server enforces them.
class ReactionPace {
public:
    /// ANIM is a move of the player's own pawns.
    enum Kind { ANY, THROW, ANIM };
    /// Between two reactions of any kind, two throws, and two moves.
    static constexpr double COOLDOWN_SEC = 1.5, THROW_COOLDOWN_SEC = 8.5, ANIM_COOLDOWN_SEC = 4.5;
    static constexpr std::array COOLDOWNS{COOLDOWN_SEC, THROW_COOLDOWN_SEC, ANIM_COOLDOWN_SEC}; ///< by kind
    /// Within this time, at most so many throws hit the same seat.
    static constexpr double THROW_SAME_TARGET_WINDOW_SEC = 30.5;
    static constexpr int THROW_SAME_TARGET_MAX = 2;
    /// The server allows reactions this much earlier, because messages can be delayed and then arrive close together.
    static constexpr double TOLERANCE_SEC = 0.5;

    explicit ReactionPace(double tolerance_sec = 0) : _tolerance_sec(tolerance_sec) { }

    /// Returns the seconds until the next reaction of that kind is allowed, or 0 if it already is.
    double wait_for(Kind kind, std::int64_t now_ms) const
    {
        return std::clamp(COOLDOWNS[kind] - _tolerance_sec - _seconds(now_ms - _last_ms[kind]), 0.0, COOLDOWNS[kind]);
    }
    /// True if nothing more may be thrown at the seat for now.
    bool is_spared(int seat, std::int64_t now_ms) const
    {
        return std::ranges::count_if(_throws, [&](const Throw& past) {
            return past.seat == seat && _seconds(now_ms - past.at_ms) < THROW_SAME_TARGET_WINDOW_SEC - _tolerance_sec;
        }) >= THROW_SAME_TARGET_MAX;
    }
    /// Call when the player has reacted. `target` is the seat at which something was thrown.
    void note(Kind kind, std::int64_t now_ms, int target = -1)
    {
        _last_ms[ANY] = _last_ms[kind] = now_ms;
        if (kind != THROW)
            return;
        std::erase_if(_throws,
            [now_ms](const Throw& past) { return _seconds(now_ms - past.at_ms) >= THROW_SAME_TARGET_WINDOW_SEC; });
        _throws.push_back({target, now_ms});
    }
    /// Call when the seats are taken by other players.
    void forget_throws() { _throws.clear(); }

private:
    static double _seconds(std::int64_t milliseconds) { return double(milliseconds) / 1000; }

    static constexpr std::int64_t LONG_AGO_MS = -1'000'000;
    struct Throw {
        int seat;
        std::int64_t at_ms;
    };

    double _tolerance_sec;
    std::array<std::int64_t, 3> _last_ms{LONG_AGO_MS, LONG_AGO_MS, LONG_AGO_MS};
    std::vector<Throw> _throws;
};
