/*
 * Gives each computer seat a time for its next action and turns the choices of RunnerAi into calls
 * of RunnerSession. begin_cycle() must run when a cycle opens; after that the caller alternates
 * next_turn() and play(). Seats that chose to wait gather in _resting, which is meant for
 * RunnerSession::tick(), so that a cycle can end early without them.
 */
#include "game/ludo/runner_rules/runner_racers.h"

void RunnerRacers::begin_cycle(std::int64_t now_ms, Random& rng)
{
    // With new dice, a seat that waited may have a good move again.
    _resting.clear();
    for (const int seat : seats)
        _next_ms[std::size_t(seat)] = now_ms + rng.between(MIN_PAUSE_MS, MAX_PAUSE_MS);
}

std::optional<RunnerRacers::Turn> RunnerRacers::next_turn(
    const RunnerSession& session, const PawnList& pawns, std::int64_t now_ms, Random& rng)
{
    for (const int seat : seats) {
        std::int64_t& next = _next_ms[std::size_t(seat)];
        if (!session.can_play(seat) || now_ms < next)
            continue;
        // Set even if the seat then waits, so each seat is asked at most once for the same now_ms.
        // The inner loop of finish() ends because of this.
        next = now_ms + rng.between(MIN_PAUSE_MS, MAX_PAUSE_MS);
        const RunnerAi::Action action = RunnerAi::choose_action(session, seat, pawns);
        _resting.remove(seat);
        if (action.kind != RunnerAi::Action::WAIT)
            return Turn{seat, action};
        _resting.add(seat);
    }
    return {};
}

void RunnerRacers::play(const Turn& turn, RunnerSession& session, PawnList& pawns, std::int64_t now_ms)
{
    const auto& [seat, action] = turn;
    if (action.kind == RunnerAi::Action::MINE)
        session.place_mine(seat, session.cycle, action.die, action.cell, "", now_ms, pawns);
    else
        session.move(seat, session.cycle, action.die, action.pawn, action.progress, "", now_ms, pawns);
}

// now_ms is a copy that runs ahead in steps of 100 ms, so a whole race passes without real
// waiting.
void RunnerRacers::finish(RunnerSession& session, PawnList& pawns, std::int64_t now_ms, Random& rng)
{
    constexpr int STEP_MS = 100;
    for (; !session.is_over(); now_ms += STEP_MS) {
        if (session.tick(now_ms, rng, pawns, _resting).opened_cycle)
            begin_cycle(now_ms, rng);
        while (const auto turn = next_turn(session, pawns, now_ms, rng))
            play(*turn, session, pawns, now_ms);
    }
}

std::optional<std::int64_t> RunnerRacers::next_ms(const RunnerSession& session) const
{
    std::optional<std::int64_t> next;
    for (const int seat : seats)
        if (const std::int64_t at = _next_ms[std::size_t(seat)];
            session.can_play(seat) && at < next.value_or(INT64_MAX))
            next = at;
    return next;
}
