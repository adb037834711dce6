#pragma once
#include "game/ludo/runner_rules/runner_ai.h"

/// The computer racers of a race, and when each of them acts: about once a second, like people.
class RunnerRacers {
public:
    static constexpr int MIN_MS = 700, MAX_MS = 1700;

    Seats seats;

    void begin_cycle(std::int64_t now_ms, Random& rng);
    /// Who acts now, and what he does: nothing more when this gives nothing. Ask again after each answer has been
    /// played.
    struct Turn {
        int seat = -1;
        RunnerAi::Action action;
    };
    std::optional<Turn> next_turn(
        const RunnerSession& session, const PawnList& pawns, std::int64_t now_ms, Random& rng);
    static void play(const Turn& turn, RunnerSession& session, PawnList& pawns, std::int64_t now_ms);
    /// The whole rest of a race in which nobody else is left, at once.
    void finish(RunnerSession& session, PawnList& pawns, std::int64_t now_ms, Random& rng);
    /// Those who, as the race stands, would rather have the next dice.
    const Seats& resting() const { return _resting; }
    /// When somebody acts next while the cycle is open; nothing without computer racers.
    std::optional<std::int64_t> next_ms(const RunnerSession& session) const;

private:
    std::array<std::int64_t, 4> _next_ms{};
    Seats _resting;
};
