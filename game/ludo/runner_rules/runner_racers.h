#pragma once
#include "game/ludo/runner_rules/runner_ai.h"

/// The computer players of a race. Each acts about once a second, like a person.
class RunnerRacers {
public:
    static constexpr int MIN_PAUSE_MS = 700, MAX_PAUSE_MS = 1700;

    Seats seats;

    void begin_cycle(std::int64_t now_ms, Random& rng);
    /// What a computer player does now. Call next_turn() and play its result until it returns nothing.
    struct Turn {
        int seat = -1;
        RunnerAi::Action action;
    };
    std::optional<Turn> next_turn(
        const RunnerSession& session, const PawnList& pawns, std::int64_t now_ms, Random& rng);
    static void play(const Turn& turn, RunnerSession& session, PawnList& pawns, std::int64_t now_ms);
    /// Plays the rest of a race at once. For races in which only computer players are left.
    void finish(RunnerSession& session, PawnList& pawns, std::int64_t now_ms, Random& rng);
    /// The seats that wait for the next dice, because they have no good move now.
    const Seats& resting() const { return _resting; }
    /// Returns when a computer player will act next, or nothing if none can play in this cycle.
    std::optional<std::int64_t> next_ms(const RunnerSession& session) const;

private:
    std::array<std::int64_t, 4> _next_ms{};
    Seats _resting;
};
