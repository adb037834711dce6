/*
 * Paces the computer racers within a cycle. begin_cycle draws each seat's first moment to act,
 * next_turn hands out at most one action a call, the earlier seat first when several are due, and
 * next_ms tells when the next racer may act.
 */
#include "game/runner_rules/runner_racers.h"

void RunnerRacers::begin_cycle(std::int64_t now_ms, Random& rng)
{
    _resting.clear();
    for (const int seat : seats)
        _next_ms[std::size_t(seat)] = now_ms + rng.between(MIN_MS, MAX_MS);
}

std::optional<RunnerRacers::Turn> RunnerRacers::next_turn(
    const RunnerSession& session, const PawnList& pawns, std::int64_t now_ms, Random& rng)
{
    for (const int seat : seats) {
        std::int64_t& next = _next_ms[std::size_t(seat)];
        if (!session.can_play(seat) || now_ms < next)
            continue;
        // Drawn before the choice, so a racer that waits also pauses before it is asked again.
        next = now_ms + rng.between(MIN_MS, MAX_MS);
        const RunnerAi::Action action = RunnerAi::choose_action(session, seat, pawns);
        _resting.remove(seat);
        if (action.kind != RunnerAi::Action::WAIT)
            return Turn{seat, action};
        _resting.add(seat);
    }
    return {};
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
