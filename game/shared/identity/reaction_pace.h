#pragma once
#include <algorithm>
#include <array>
#include <cstdint>
#include <vector>

/// Limits how often a player can react in a match, so that it doesn't annoy others. The game follows these limits, and
/// the server enforces them. Times are in milliseconds.
class ReactionPace {
public:
    /// MOVE is a move of the player's own pawns.
    enum Kind { ANY, THROW, MOVE };
    static constexpr std::array<int, 3> PAUSES{1500, 8500, 4500}; ///< by kind, between two reactions
    /// Within this time, at most so many throws hit the same seat.
    static constexpr int THROW_PERIOD = 30'500, MAX_THROWS_AT_SEAT = 2;
    /// The server allows reactions this much earlier, because messages can be delayed and then arrive close together.
    static constexpr int TOLERANCE = 500;

    explicit ReactionPace(int tolerance = 0) : _tolerance(tolerance) { }

    /// Returns the time until the next reaction of that kind is allowed, or 0 if it already is.
    int wait_for(Kind kind, std::int64_t now) const
    {
        return int(std::clamp<std::int64_t>(_last[kind] + PAUSES[kind] - _tolerance - now, 0, PAUSES[kind]));
    }
    /// True if nothing more may be thrown at the seat for now.
    bool is_spared(int seat, std::int64_t now) const
    {
        return std::ranges::count_if(_throws, [&](const Throw& past) {
            return past.seat == seat && now - past.at < THROW_PERIOD - _tolerance;
        }) >= MAX_THROWS_AT_SEAT;
    }
    /// Call when the player has reacted. `target` is the seat at which something was thrown.
    void note(Kind kind, std::int64_t now, int target = -1)
    {
        _last[ANY] = _last[kind] = now;
        if (kind != THROW)
            return;
        std::erase_if(_throws, [now](const Throw& past) { return now - past.at >= THROW_PERIOD; });
        _throws.push_back({target, now});
    }
    /// Call when the seats are taken by other players.
    void forget_throws() { _throws.clear(); }

private:
    static constexpr std::int64_t LONG_AGO = -1'000'000;
    struct Throw {
        int seat;
        std::int64_t at;
    };

    int _tolerance;
    std::array<std::int64_t, 3> _last{LONG_AGO, LONG_AGO, LONG_AGO};
    std::vector<Throw> _throws;
};
