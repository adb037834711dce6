/*
 * Plays a match from the first roll to the ranking, with AiStrategy choosing for every seat. Turns
 * follow each other until _finish_if_home ends the game; a turn rolls dice into _pool, spends them
 * move by move and may roll again. Dice and choices draw on one seeded _random, so the order of
 * the draws is part of the result, as is the order of the calls to _note.
 */
#include "game/rules/seeded_game.h"

SeededGame::SeededGame(
    const MatchRules& rules, const Seats& seats, const Difficulties& difficulties, std::uint64_t seed)
    : _rules(rules),
      _difficulties(difficulties),
      _random(seed),
      _seats(seats),
      _remaining(seats),
      _seat(seats[0])
{
    for (const int seat : seats)
        for (const Pawn& pawn : BoardConfig::create_player_pawns(seat, seat * BoardConfig::PAWNS_PER_PLAYER))
            _pawns.add(pawn);
}

GameOutcome SeededGame::play()
{
    while (!_is_over) {
        _take_turn();
        _pass_turn();
    }
    return _outcome;
}

int SeededGame::wins_in_thousand(AiDifficulty player, AiDifficulty opponent, const MatchRules& rules)
{
    int wins = 0;
    for (int game = 0; game < 1000; game++) {
        // Gives 0 in even games and 2 in odd ones; seat 0 is first in the list and so starts. The
        // game number is also the seed, so a repeated call gives the same count.
        const int seat = game % 2 * 2;
        Difficulties difficulties{};
        difficulties[seat] = player;
        difficulties[2 - seat] = opponent;
        wins += SeededGame(rules, {0, 2}, difficulties, game).play().ranking[0] == seat;
    }
    return wins;
}

void SeededGame::_take_turn()
{
    _outcome.turns++;
    _pool.clear();
    _locked.clear();
    _roll_chain = 0;
    _double_six_active = false;
    do {
        // Dice left from the roll before lapse here, while locks, the chain of rolls and the
        // double six last the whole turn.
        _pool.clear();
        _bonus_roll_earned = false;
        if (!_roll())
            return;
        _play_dice();
    } while (_bonus_roll_earned && _remaining.contains(_seat) && !_is_over);
}

/// Rolls until the seat may move; false when the chain of rolls busts.
bool SeededGame::_roll()
{
    for (;;) {
        _outcome.rolls++;
        _roll_chain++;
        DieValues values;
        for (int i = 0; i < int(_rules.dice_count); i++)
            values.add(_random.between(1, 6));
        // Tested before the dice are stored, so a busting roll is counted in rolls but reaches
        // neither the pool nor the signature.
        if (RuleEngine::busts_roll_chain(values, _roll_chain, _rules))
            return false;
        for (const int value : values) {
            _pool.add({_next_die_id++, value});
            _note(value);
        }
        _double_six_active |= values.size() == 2 && values[0] == 6 && values[1] == 6;
        if (!RuleEngine::grants_reroll(values, _rules))
            return true;
        // Either the dice are played first and _take_turn rolls again, or the loop rolls on at
        // once and the pool gathers the dice of several rolls.
        _bonus_roll_earned = _rules.rerolls_after_move();
        if (_bonus_roll_earned)
            return true;
    }
}

void SeededGame::_play_dice()
{
    while (!_pool.empty() && !_is_over) {
        const SeatTurn turn(_seat, _pawns, _locked, _double_six_active, _rules);
        const auto choice = AiStrategy::choose_die_and_pawn(_difficulties[_seat], turn, _pool, _random);
        if (!choice)
            return;
        Pawn& pawn = *_pawns.find(choice->pawn.id);
        _play(pawn, PawnMovePlanner::plan_die_choice(turn, pawn, *_pool.find(choice->die_id), _pool));
    }
}

void SeededGame::_play(Pawn& pawn, const DieChoicePlan& plan)
{
    const MoveResult& move = plan.preview;
    carry_out(move, pawn, _pawns, _rules);
    for (const int id : plan.die_ids)
        _pool.remove_id(id);
    _outcome.dice_played += plan.die_ids.size();
    // The planned dice are already gone from the pool, so none is counted twice.
    if (move.gate_break) // takes both dice of the double six
        _outcome.dice_played += _pool.remove_value(BoardConfig::ENTRY_DICE_VALUE);
    if (move.capture) {
        _locked.add(pawn.id);
        _outcome.captures += move.victims().size();
    }
    _note(pawn.id);
    _note(move.new_progress);
    _note(move.captured_pawn);
    if (move.finishes)
        _finish_if_home();
}

void SeededGame::_finish_if_home()
{
    if (!RuleEngine::has_player_won(_seat, _pawns))
        return;
    _finish_order.add(_seat);
    _remaining.remove(_seat);
    if (_rules.win_format == WinFormat::FULL_RANKING && _rules.release_hostages_on_finish)
        RuleEngine::release_captives_of(_seat, _pawns);
    const FinishVerdict verdict = RuleEngine::resolve_finish(_finish_order, _remaining, _rules);
    _is_over = verdict.game_over;
    _outcome.ranking = verdict.ranking;
}

void SeededGame::_pass_turn()
{
    if (_is_over)
        return;
    int place = int(std::find(_seats.begin(), _seats.end(), _seat) - _seats.begin());
    // Needs a seat of _seats in _remaining to end. With seats 0 and 2, place 1 wraps to 0; a sole
    // remaining seat comes round to itself.
    do {
        place = (place + 1) % _seats.size();
    } while (!_remaining.contains(_seats[place]));
    _seat = _seats[place];
}

/// Folds one more fact of the game into its signature.
void SeededGame::_note(int what)
{
    // Adding 2 turns the -1 for no victim into 1. The multiplication carries bits upwards and the
    // shift below brings high ones back down, so the order of the facts counts too.
    _outcome.signature = (_outcome.signature ^ std::uint64_t(what + 2)) * 0x9E3779B97F4A7C15u;
    _outcome.signature ^= _outcome.signature >> 29;
}
