/*
 * Plays a race on a clock of its own that jumps from event to event instead of waiting. Each round
 * ticks the session, plays the turns that are due and then moves the clock. The session and the
 * racers draw from one random generator, so the order of these calls is part of the result.
 */
#include "game/ludo/runner_rules/seeded_race.h"

namespace {

class SeededRace {
public:
    SeededRace(const Seats& seats, std::uint64_t seed) : _random(seed)
    {
        // Pawn ids follow the seat's number, not its place in the list: with four pawns per
        // player, seat 2 begins at 8.
        for (const int seat : seats)
            for (const Pawn& pawn : BoardConfig::create_player_pawns(seat, seat * BoardConfig::PAWNS_PER_PLAYER))
                _pawns.add(pawn);
        _racers.seats = seats;
        _session.start(seats, 0, 0);
    }

    RaceOutcome run()
    {
        // Ends a race that would go on forever; its ranking stays empty.
        constexpr int MOST_CYCLES = 10'000;
        while (!_session.is_over() && _session.cycle < MOST_CYCLES) {
            _tick();
            while (const auto turn = _racers.next_turn(_session, _pawns, _now, _random))
                _play(*turn);
            if (_session.is_over())
                break;
            const std::int64_t next = _racers.next_ms(_session).value_or(INT64_MAX);
            const bool is_done =
                _session.phase == RunnerSession::PHASE_OPEN && !_session.any_move_left(_pawns, _racers.resting());
            // When no move is left in an open cycle, the clock stands still and the next tick runs
            // at the same moment. Otherwise it jumps to whichever comes first, a racer's turn or
            // the session's event.
            _now = is_done ? _now : std::min(next, *_session.next_event_ms());
        }
        _outcome.cycles = _session.cycle;
        _outcome.milliseconds = _now;
        if (_session.is_over())
            _outcome.ranking = _session.finish_order;
        return _outcome;
    }

private:
    void _tick()
    {
        const RunnerSession::Tick events = _session.tick(_now, _random, _pawns, _racers.resting());
        // Read before the opening of a cycle overwrites the time of the last action.
        if (events.closed_cycle)
            _outcome.idle_ms += _now - _last_action;
        if (!events.opened_cycle)
            return;
        _last_action = _now;
        _racers.begin_cycle(_now, _random);
        for (const int value : _session.dice)
            _hash(value);
    }

    void _play(const RunnerRacers::Turn& turn)
    {
        const auto& [seat, action] = turn;
        RunnerRacers::play(turn, _session, _pawns, _now);
        _outcome.actions++;
        _last_action = _now;
        for (const int value : {seat, action.die, action.pawn, action.cell})
            _hash(value);
    }

    // Depends on the order of the values, not just on which ones occur.
    void _hash(int value) { _outcome.signature = (_outcome.signature ^ std::uint64_t(value + 1)) * 0x100000001B3u; }

    Random _random;
    RunnerSession _session;
    RunnerRacers _racers;
    PawnList _pawns;
    std::int64_t _now = 0;
    std::int64_t _last_action = 0;
    RaceOutcome _outcome;
};

}

RaceOutcome run_seeded_race(const Seats& seats, std::uint64_t seed)
{
    return SeededRace(seats, seed).run();
}
