/*
 * Runs one race: it hands the players' requests and the computer players' actions to the session,
 * which holds the rules, and tells the table what came of them. Whatever may change the race ends
 * in `_go_on`, which advances the session, lets computer players act, finishes the race or removes
 * idle players, and otherwise sets the alarm that calls it again. The session's cycles last a
 * little longer than the players are shown, to make up for slow connections.
 */
#include "server/runner/race_play.h"
#include "game/ludo/rules/as_json.h"
#include "game/ludo/rules/freestyle_variant.h"

RacePlay::RacePlay(BackEnd& back_end, GameTable& table, const PlayPlan& plan, std::function<Random()> chance)
    : _back_end(back_end),
      _table(table),
      _chance(std::move(chance)),
      _random(_chance())
{
    for (const int seat : table.seats()) {
        for (const Pawn& pawn : BoardConfig::create_player_pawns(seat, seat * BoardConfig::PAWNS_PER_PLAYER))
            _pawns.add(pawn);
        if (table.is_computer(seat))
            _computers.seats.add(seat);
    }
    // The plan may move pawns away from their start. An entry with an unknown id, or with a
    // progress that doesn't fit its state, is skipped and leaves the pawn where it was.
    for (const Pawn& placed : plan.pawns)
        if (Pawn* pawn = _pawns.find(placed.id);
            pawn && RuleEngine::is_progress_valid_for_state(placed.state, placed.progress)) {
            pawn->state = placed.state;
            pawn->progress = placed.progress;
        }
}

void RacePlay::describe(Json& match_start) const
{
    match_start["activePlayers"] = as_json(_table.seats());
    match_start["allPawns"] = as_json(_pawns);
    match_start["activePlayer"] = _table.seats()[0];
    match_start["freestyle"] = {{"variant", FreestyleVariant::RUNNER}, {"config", as_json(_session.config)}};
}

void RacePlay::begin()
{
    _session.start(_table.seats(), _now(), std::min(_session.config.first_cycle_delay_ms, LONGEST_WAIT_MS));
    for (const int seat : _table.seats())
        if (!_table.is_computer(seat))
            _awaited.add(seat);
    _table.tell_all(MatchOp::RUNNER_STATE, _state());
    _go_on();
}

/// Call this when the seat's board is open, or when nobody sits there any more. Returns true if it was the last seat
/// for which the race was waiting.
bool RacePlay::_stop_awaiting(int seat)
{
    // The seat is crossed off even when the answer is false. A board that is opened twice, or
    // after the first cycle began, changes nothing else.
    if (!_awaited.remove(seat) || !_awaited.empty() || _session.cycle > 0 || _session.is_over())
        return false;
    // The countdown can only bring the opening forward. If the race would open after 10 s and the
    // last board is ready after 3 s, it opens at 3 + 4 = 7 s; if that board is ready after 8 s,
    // the opening stays at 10 s.
    _session.opens_at_ms = std::min(_session.opens_at_ms, _now() + COUNTDOWN_MS);
    return true;
}

// ---------------------------------------------------------------------------------------------------------------------
// Requests of the players

bool RacePlay::take(int seat, MatchOp op, const Json& data)
{
    if (op == MatchOp::INTENT_BOARD_OPEN) {
        if (_stop_awaiting(seat)) {
            _table.tell_all(MatchOp::RUNNER_STATE, _state());
            _go_on();
        }
        return true;
    }
    if (op != MatchOp::INTENT_RUNNER_MOVE && op != MatchOp::INTENT_RUNNER_MINE)
        return false;
    constexpr std::size_t LONGEST_ACTION = 40; // it is sent to everybody
    // A longer text is replaced by an empty one, but the move itself is still tried.
    const std::string action = text_in(data, "action").size() <= LONGEST_ACTION ? text_in(data, "action") : "";
    if (_session.is_over()) {
        _refuse(seat, op, "runner_over", action);
        return true;
    }
    const int cycle = int32_in(data, "cycle", -1), die = int32_in(data, "die", -1);
    if (op == MatchOp::INTENT_RUNNER_MOVE)
        _move(seat, cycle, die, int32_in(data, "pawn", -1), int32_in(data, "dest", RunnerSession::NO_DEST), action);
    else
        _place_mine(seat, cycle, die, int32_in(data, "cell", -1), action);
    _go_on();
    return true;
}

void RacePlay::_move(int seat, int cycle, int die, int pawn, int dest, const std::string& action)
{
    const auto done = _session.move(seat, cycle, die, pawn, dest, action, _now(), _pawns);
    if (!done.ok())
        return _refuse(seat, MatchOp::INTENT_RUNNER_MOVE, done.reason, action);
    _note_played(seat);
    _table.tell_all(MatchOp::RUNNER_MOVE, as_json(done.record));
}

void RacePlay::_place_mine(int seat, int cycle, int die, int cell, const std::string& action)
{
    const auto done = _session.place_mine(seat, cycle, die, cell, action, _now(), _pawns);
    if (!done.ok())
        return _refuse(seat, MatchOp::INTENT_RUNNER_MINE, done.reason, action);
    _note_played(seat);
    _table.tell_all(MatchOp::RUNNER_MINE, as_json(done.record));
}

void RacePlay::_note_played(int seat)
{
    Cycles& cycles = _cycles[std::size_t(seat)];
    cycles.missed = 0;
    // Counts cycles, not actions: a seat that plays two dice in cycle 3 finds `last` at 3 the
    // second time, so `count` rises once.
    if (std::exchange(cycles.last, _session.cycle) != _session.cycle)
        cycles.count++;
}

/// Gives the reason as a code that clients know, without the details that the rules add to it.
void RacePlay::_refuse(int seat, MatchOp op, std::string_view reason, const std::string& action)
{
    // A reason such as "too_late:12" is sent as "too_late". Without a colon, `find` gives `npos`
    // and the whole reason is kept.
    _table.reject(seat, op, reason.substr(0, reason.find(':')), {{"action", action}});
}

void RacePlay::seat_left(int seat)
{
    // The session must know first, so that `_go_on` no longer finds this seat among the active
    // ones. The result of `_stop_awaiting` doesn't matter here, as the state is told in either
    // case.
    _session.seat_left(seat);
    _stop_awaiting(seat);
    _table.tell_all(MatchOp::RUNNER_STATE, _state());
    _go_on();
}

// ---------------------------------------------------------------------------------------------------------------------
// Time

void RacePlay::_go_on()
{
    // Each action of a computer player is followed by another tick, because it can complete the
    // cycle and so change what the next one may do.
    do
        _tick();
    while (_play_computer());
    _tick(); // a computer player may just have decided to wait for the next dice, which can end the cycle
    const auto is_computer = [this](int seat) { return _computers.seats.contains(seat); };
    if (!_session.is_over() && std::ranges::all_of(_session.active_seats(), is_computer)) {
        // No people are left in the race who could wait for its end.
        _computers.finish(_session, _pawns, _now(), _random);
        _table.tell_all(MatchOp::RUNNER_STATE, _state());
    }
    if (_session.is_over()) {
        _alarm.stop();
        return _table.finish();
    }
    // `missed` already rises when a cycle opens, so it reaches 5 while the player can still answer
    // the fifth one. Checking only in the waiting phase leaves him that chance.
    if (_session.phase == RunnerSession::PHASE_WAITING)
        for (const int seat : _session.active_seats())
            if (_cycles[std::size_t(seat)].missed >= MOST_MISSED)
                return _table.remove(seat, "timeout_ejected"); // this calls `seat_left`, which goes on
    // Wakes up for whichever comes first, the session's next event or a computer player's turn;
    // `INT64_MAX` stands for no such turn. The session must have a next event here, which is why a
    // finished race has returned above.
    const std::int64_t next = std::min(*_session.next_event_ms(), _computers.next_ms(_session).value_or(INT64_MAX));
    _alarm.set(double(std::max<std::int64_t>(0, next - _now())) / 1000);
}

void RacePlay::_tick()
{
    const std::int64_t now = _now();
    // Taken before the tick, to tell whether the cycle's time had run out. If so, players saw it
    // end 900 ms earlier, and the next opening is brought forward by as much, though not to before
    // `now`: a pause of 3000 ms shrinks to 2100.
    const bool is_out_of_time = now >= _session.ends_at_ms;
    const RunnerSession::Tick events = _session.tick(now, _random, _pawns, _computers.resting());
    if (events.closed_cycle) {
        // The players have been waiting since they saw the cycle end.
        if (is_out_of_time)
            _session.opens_at_ms = std::max(now, _session.opens_at_ms - MESSAGE_DELAY_MS);
        _table.tell_all(MatchOp::RUNNER_WAVE,
            {{"waves", _session.public_view(now)["waves"]}, {"swallowed", as_json(events.swallowed)}});
        _table.tell_all(MatchOp::RUNNER_STATE, _state());
    }
    if (events.opened_cycle) {
        // This must come before `_view`, which takes the same 900 ms off again: a cycle of 10000
        // ms lasts 10900 here and is announced with 10000.
        _session.ends_at_ms += MESSAGE_DELAY_MS; // moves that players make at the last moment still count
        const Json view = _view();
        Json cycle = Json::object();
        for (const char* key : {"cycle", "dice", "extraDice", "bonuses", "remainingMs"})
            cycle[key] = view[key];
        _table.tell_all(MatchOp::RUNNER_CYCLE, cycle);
        _random = _chance(); // nobody can predict the next dice from these
        _computers.begin_cycle(now, _random);
        // Counts the cycle as missed in advance; the seat's first accepted action sets the count
        // back to 0. People without a legal move aren't counted, since they couldn't have played.
        for (const int seat : _session.active_seats())
            if (!_table.is_computer(seat) && !_session.legal_moves(seat, _pawns).empty())
                _cycles[std::size_t(seat)].missed++;
    }
}

/// Returns false if no computer player acts now.
bool RacePlay::_play_computer()
{
    const auto turn = _computers.next_turn(_session, _pawns, _now(), _random);
    if (!turn)
        return false;
    const RunnerAi::Action& action = turn->action;
    if (action.kind == RunnerAi::Action::MINE)
        _place_mine(turn->seat, _session.cycle, action.die, action.cell, "");
    else
        _move(turn->seat, _session.cycle, action.die, action.pawn, action.progress, "");
    return true;
}

Json RacePlay::_view() const
{
    Json view = _session.public_view(_now());
    // During the last 900 ms, players are shown 0 although their moves are still accepted.
    view["remainingMs"] = std::max<std::int64_t>(0, _session.remaining_ms(_now()) - MESSAGE_DELAY_MS);
    return view;
}

Json RacePlay::_state() const
{
    return {{"state", _view()}, {"config", as_json(_session.config)}, {"allPawns", as_json(_pawns)}};
}
