#include "server/matches/referee.h"
#include "game/rules/as_json.h"

using B = BoardConfig;

static const char* _name_of(Referee::Phase phase)
{
    switch (phase) {
    case Referee::Phase::ROLL:
        return "WAITING_FOR_ROLL";
    case Referee::Phase::REROLL:
        return "WAITING_FOR_REROLL";
    case Referee::Phase::SELECTION:
        return "WAITING_FOR_SELECTION";
    case Referee::Phase::TURN_OVER:
    case Referee::Phase::MATCH_OVER:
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

Referee::Referee(const Seats& seats, int first_seat)
    : _seats(seats),
      _ranking{seats, {}},
      _turn{.seat = seats.contains(first_seat) ? first_seat : seats[0]}
{
    for (const int seat : seats)
        for (const Pawn& pawn : B::create_player_pawns(seat, seat * B::PAWNS_PER_PLAYER))
            _pawns.add(pawn);
}

bool Referee::place_pawns(const std::vector<Pawn>& entries)
{
    for (const Pawn& entry : entries)
        if (Pawn* pawn = _pawns.find(entry.id); pawn && RuleEngine::validate_scenario_pawn(entry).empty())
            *pawn = {pawn->id, pawn->player, entry.state, entry.progress, entry.captor_id};
    return RuleEngine::check_victory(_pawns, _seats) < 0;
}

Json Referee::live_state() const
{
    return {{"allPawns", as_json(_pawns)}, {"activePlayer", _turn.seat}, {"turnState", _name_of(_phase)},
        {"dicePool", as_json(_turn.pool)}, {"lockedPawnIds", as_json(_turn.locked_pawn_ids)},
        {"doubleSixActive", _turn.double_six_active}, {"rollChainCount", _turn.roll_chain_count},
        {"remainingPlayers", as_json(_ranking.remaining_players)}, {"finishOrder", as_json(_ranking.finish_order)}};
}

Json Referee::roll(const DieValues& dice)
{
    TurnStep next = _turn.take_roll(dice, rules());
    if (next == TurnStep::MOVE)
        next = _turn.next_step(_pawns, rules());
    _phase = _phase_of(next);
    return {{"seat", _turn.seat}, {"a", dice[0]}, {"b", dice[1]},
        {"isDouble", dice == DieValues{B::ENTRY_DICE_VALUE, B::ENTRY_DICE_VALUE}}, {"dicePool", as_json(_turn.pool)},
        {"nextState", _name_of(_phase)}};
}

Referee::Play Referee::play(int die_id, int pawn_id)
{
    if (_phase != Phase::SELECTION)
        return {"not_now"};
    const Die* die = _turn.pool.find(die_id);
    Pawn* pawn = _pawns.find(pawn_id);
    if (!die)
        return {"unknown_die_id"};
    if (!pawn || pawn->player != _turn.seat)
        return {"invalid_pawn"};
    const DieChoicePlan plan = _turn.plan(*pawn, *die, _pawns, rules());
    if (!plan.legal || _turn.locked_pawn_ids.contains(pawn_id))
        return {"illegal_move"};
    Json values = Json::array();
    for (const int id : plan.die_ids)
        values.push_back(_turn.pool.find(id)->value);
    const MoveResult& move = plan.preview;
    _turn.carry_out(move, plan.die_ids, *pawn, _pawns, rules());
    _phase = _phase_of(_turn.next_step(_pawns, rules()));
    if (move.finishes && RuleEngine::has_player_won(_turn.seat, _pawns)) {
        release_hostages_of_finisher(_turn.seat, _pawns, rules());
        _conclude(_ranking.rank(_turn.seat, rules()));
    }
    return {"",
        {{"seat", _turn.seat}, {"pawnId", pawn_id}, {"dieValues", std::move(values)}, {"dieIds", as_json(plan.die_ids)},
            {"wasCombined", plan.combined}, {"nextState", _name_of(_phase)},
            {"result",
                {{"newState", int(move.new_state)}, {"newProgress", move.new_progress},
                    {"capturedPawnId", move.capture ? Json(move.captured_pawn) : Json()}}}}};
}

void Referee::pass_turn()
{
    _turn.begin(_ranking.next_after(_turn.seat, _seats));
    _phase = Phase::ROLL;
}

void Referee::withdraw(int seat)
{
    _ranking.remaining_players.remove(seat);
    if (_phase == Phase::MATCH_OVER)
        return;
    if (_ranking.remaining_players.size() == 1)
        _conclude(_ranking.rank(_ranking.remaining_players[0], rules()));
    else if (seat == _turn.seat)
        _phase = Phase::TURN_OVER;
}

void Referee::_conclude(const FinishVerdict& verdict)
{
    if (verdict.game_over)
        _phase = Phase::MATCH_OVER;
}
