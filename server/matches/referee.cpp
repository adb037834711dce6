/*
 * Keeps the state of one match and moves it from phase to phase. A turn starts in ROLL; `roll`
 * leads to another roll, to SELECTION or to the end of the turn, and `play` uses up dice until no
 * step is left or a question comes up. The caller has to call `pass_turn` once the phase is
 * TURN_OVER, as nothing here begins the next turn by itself. Each action changes the state first
 * and then builds its message, so `nextState` tells the phase after the action. MATCH_OVER is
 * final.
 */
#include "server/matches/referee.h"
#include "game/ludo/rules/as_json.h"

using B = BoardConfig;

// Clients get the same name for the end of a turn and the end of the match, so this name alone
// doesn't tell them that the match is over.
const char* Referee::state_name() const
{
    switch (_phase) {
    case Phase::ROLL:
        return "WAITING_FOR_ROLL";
    case Phase::REROLL:
        return "WAITING_FOR_REROLL";
    case Phase::SELECTION:
        return "WAITING_FOR_SELECTION";
    case Phase::QUESTION:
        return "WAITING_FOR_ANSWER";
    case Phase::TURN_OVER:
    case Phase::MATCH_OVER:
        break;
    }
    return "TURN_ENDED";
}

static Referee::Phase _phase_of(TurnStep step)
{
    switch (step) {
    case TurnStep::ROLL:
        return Referee::Phase::REROLL;
    case TurnStep::MOVE:
        return Referee::Phase::SELECTION;
    case TurnStep::PASS:
        break;
    }
    return Referee::Phase::TURN_OVER;
}

// A `first_seat` that doesn't take part, such as -1, gives the first turn to `seats[0]`. `seats`
// must not be empty. Pawn ids follow from the seat number and not from the position in `seats`, so
// they stay the same when seats between are unused.
Referee::Referee(const Seats& seats, int first_seat)
    : _seats(seats),
      _ranking{seats, {}},
      _turn{.seat = seats.contains(first_seat) ? first_seat : seats[0]}
{
    // One idle session serves all referees without a variant, so `_session` is never null and no
    // method has to check it.
    static FreestyleSession no_variant;
    _session = &no_variant;
    for (const int seat : seats)
        for (const Pawn& pawn : B::create_player_pawns(seat, seat * B::PAWNS_PER_PLAYER))
            _pawns.add(pawn);
}

// Entries with an unknown id or an invalid position are skipped, and a pawn keeps its id and owner
// whatever the entry says. If this returns false, the pawns have already been moved, so the caller
// needs a new referee.
bool Referee::place_pawns(const std::vector<Pawn>& entries)
{
    for (const Pawn& entry : entries)
        if (Pawn* pawn = _pawns.find(entry.id); pawn && RuleEngine::validate_scenario_pawn(entry).empty())
            *pawn = {pawn->id, pawn->player, entry.state, entry.progress, entry.captor_id};
    return RuleEngine::check_victory(_pawns, _seats) < 0;
}

Json Referee::live_state() const
{
    return {{"allPawns", as_json(_pawns)}, {"activePlayer", _turn.seat}, {"turnState", state_name()},
        {"dicePool", as_json(_turn.pool)}, {"lockedPawnIds", as_json(_turn.locked_pawn_ids)},
        {"doubleSixActive", _turn.double_six_active}, {"rollChainCount", _turn.roll_chain_count},
        {"remainingPlayers", as_json(_ranking.remaining_players)}, {"finishOrder", as_json(_ranking.finish_order)}};
}

Json Referee::roll(const DieValues& dice)
{
    const TurnStep next = _turn.take_roll(dice, _rules);
    _phase = _phase_of(next);
    if (next == TurnStep::MOVE)
        _follow_dice();
    // `isDouble` is true only for a pair of the entry value; other equal dice count as no double
    // here.
    Json message{{"seat", _turn.seat}, {"a", dice[0]}, {"b", dice[1]},
        {"isDouble", dice == DieValues{B::ENTRY_DICE_VALUE, B::ENTRY_DICE_VALUE}}, {"dicePool", as_json(_turn.pool)},
        {"nextState", state_name()}};
    if (_is_held)
        message["held"] = true;
    return message;
}

/// Finds out whether a die can move a pawn now, or an item could make that possible.
void Referee::_follow_dice()
{
    _phase = Phase::SELECTION;
    const TurnStep next = _turn.next_step(_pawns, _rules);
    _is_held = next == TurnStep::PASS && !_session->rescue_slots(item_turn()).empty();
    if (!_is_held)
        _phase = _phase_of(next);
}

/// The seat's turn goes on, unless its last move has raised a question.
void Referee::_follow_move()
{
    const bool is_asked = _session->pending_choice() || _session->pending_portal(_pawns);
    _phase = is_asked ? Phase::QUESTION : _phase_of(_turn.next_step(_pawns, _rules));
}

// All refusals come before `carry_out`, so a refused move leaves the referee untouched.
Referee::Play Referee::play(int die_id, int pawn_id, bool is_computer)
{
    if (_phase != Phase::SELECTION)
        return {"not_now"};
    const Die* die = _turn.pool.find(die_id);
    Pawn* pawn = _pawns.find(pawn_id);
    if (!die)
        return {"unknown_die_id"};
    if (!pawn || pawn->player != _turn.seat)
        return {"invalid_pawn"};
    const DieChoicePlan plan = _turn.plan(*pawn, *die, _pawns, _rules);
    if (!plan.legal || _turn.locked_pawn_ids.contains(pawn_id))
        return {"illegal_move"};
    // One choice may use several dice. Their values are looked up before `carry_out` changes the
    // turn.
    Json values = Json::array();
    for (const int id : plan.die_ids)
        values.push_back(_turn.pool.find(id)->value);
    const MoveResult& move = plan.preview;
    _turn.carry_out(move, plan.die_ids, *pawn, _pawns, _rules);
    Json landing = _session->on_pawn_landed(*pawn, _pawns, _rules);
    // The computer answers before `_follow_move` looks for open questions, and its events join
    // those of the landing.
    if (is_computer)
        add_events(landing, _session->answer_for_computer(_pawns, _rules));
    _follow_move();
    // This comes after `_follow_move`, so that the end of the match replaces the phase set there.
    if (move.finishes && RuleEngine::has_player_won(_turn.seat, _pawns)) {
        release_hostages_of_finisher(_turn.seat, _pawns, _rules);
        _conclude(_ranking.rank(_turn.seat, _rules));
    }
    Json message{{"seat", _turn.seat}, {"pawnId", pawn_id}, {"dieValues", std::move(values)},
        {"dieIds", as_json(plan.die_ids)}, {"wasCombined", plan.combined}, {"nextState", state_name()},
        {"result",
            {{"newState", int(move.new_state)}, {"newProgress", move.new_progress},
                {"capturedPawnId", move.capture ? Json(move.captured_pawn) : Json()}}}};
    if (!landing.empty())
        message["freestyle"] = std::move(landing);
    return {"", std::move(message)};
}

// The old seat's items are settled before the turn changes hands, and the events keep that order.
// `next_after` gets all seats, because the seat on turn may already have left `remaining_players`.
Json Referee::pass_turn()
{
    Json events = _session->end_turn(_turn.seat);
    _turn.begin(_ranking.next_after(_turn.seat, _seats));
    _phase = Phase::ROLL;
    _is_held = false;
    add_events(events, _session->begin_turn(_turn.seat));
    return events;
}

Json Referee::withdraw(int seat)
{
    // Open questions are refused first, while the seat still takes part.
    if (seat == _turn.seat) {
        _session->resolve_choice("refuse", -1);
        _session->resolve_portal(false, _pawns);
    }
    const Json events = _session->seat_finished(seat);
    _ranking.remaining_players.remove(seat);
    // Once the match is over, leaving shortens the list of remaining players but changes neither
    // phase nor pawns.
    if (_phase == Phase::MATCH_OVER)
        return events;
    // If one of two remaining seats leaves, the other is ranked and the match ends; with three, it
    // goes on.
    if (_ranking.remaining_players.size() == 1)
        _conclude(_ranking.rank(_ranking.remaining_players[0], _rules));
    else {
        withdraw_pawns(seat, _pawns);
        if (seat == _turn.seat)
            _phase = Phase::TURN_OVER;
        else if (_phase == Phase::SELECTION)
            _follow_dice(); // the player who left may have blocked the way, or held the only pawn that could be played
        else if (_phase == Phase::QUESTION && !_session->pending_choice() && !_session->pending_portal(_pawns)) {
            _session->resolve_portal(false, _pawns); // the portal has gone with its owner
            _follow_move();
        }
    }
    return events;
}

void Referee::_conclude(const FinishVerdict& verdict)
{
    if (verdict.game_over)
        _phase = Phase::MATCH_OVER;
}
