/*
 * Plays a whole match in one call of play(), with a single seeded generator for the dice and the
 * computer players. Each turn alternates between rolling and spending the pool, until no bonus
 * roll is left, the roll chain is lost or the game ends. Turn holds the state of the current turn,
 * the ranking decides who follows, and the outcome gathers counts and a signature along the way. A
 * variant, if given, is told about turns, landings and finishes, and may use items before rolls
 * and moves.
 */
#include "game/ludo/rules/seeded_game.h"

SeededGame::SeededGame(const MatchRules& rules, const Seats& seats, const Difficulties& difficulties,
    std::uint64_t seed, FreestyleSession* variant)
    : _rules(rules),
      _difficulties(difficulties),
      _random(seed),
      _seats(seats),
      _ranking{seats, {}},
      _turn{.seat = seats[0]},
      _variant(variant)
{
    for (const int seat : seats)
        for (const Pawn& pawn : BoardConfig::create_player_pawns(seat, seat * BoardConfig::PAWNS_PER_PLAYER))
            _pawns.add(pawn);
    if (!_variant)
        return;
    _variant->start(seats, int(seed & 0x7FFFFFFF));
    // The modifiers go into the game's own copy of the rules, so that later rolls and moves are
    // judged with them. The caller's rules don't change.
    _rules.move_modifiers = _variant->get_move_modifiers();
}

GameOutcome SeededGame::play()
{
    _begin_turn(_turn.seat);
    while (!_is_over) {
        _take_turn();
        if (_variant)
            _variant->end_turn(_turn.seat);
        _begin_turn(_ranking.next_after(_turn.seat, _seats));
    }
    return _outcome;
}

void SeededGame::_begin_turn(int seat)
{
    _turn.begin(seat);
    if (_variant)
        _variant->begin_turn(seat);
}

int SeededGame::wins_in_thousand(AiDifficulty player, AiDifficulty opponent, const MatchRules& rules)
{
    int wins = 0;
    for (int game = 0; game < 1000; game++) {
        // Gives 0 in even games and 2 in odd ones. Seat 0 starts, so in game 5 the player sits at
        // 2, and the opponent sits at 2 - 2 = 0 and begins.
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
    do {
        if (!_roll())
            return;
        _play_dice();
    } while (!_is_over && _turn.take_bonus_roll(_pawns));
}

/// Rolls until the seat may move. Returns false if it has rolled too often and loses its turn.
bool SeededGame::_roll()
{
    for (;;) {
        _use_item(FreestyleSession::PHASE_PRE_ROLL);
        _outcome.rolls++;
        DieValues roll;
        for (int i = 0; i < int(_rules.dice_count); i++)
            roll.add(_random.between(1, 6));
        const TurnStep next = _turn.take_roll(roll, _rules);
        if (next == TurnStep::PASS)
            return false;
        for (const int value : roll)
            _hash(value);
        // After ROLL the loop goes on, and these dice stay in the pool beside those of the next
        // roll.
        if (next == TurnStep::MOVE)
            return true;
    }
}

void SeededGame::_play_dice()
{
    while (!_turn.pool.empty() && !_is_over) {
        while (_use_item(FreestyleSession::PHASE_SELECTION)) { }
        // SeatTurn reads the position once, so it's built anew for each choice, after the items
        // that may have changed the board.
        const SeatTurn options(_turn.seat, _pawns, _turn.locked_pawn_ids, _turn.double_six_active, _rules);
        const auto choice = AiStrategy::choose_die_and_pawn(_difficulties[_turn.seat], options, _turn.pool, _random);
        if (!choice)
            return;
        Pawn& pawn = *_pawns.find(choice->pawn.id);
        _play(pawn, PawnMovePlanner::plan_die_choice(options, pawn, *_turn.pool.find(choice->die_id), _turn.pool));
    }
}

void SeededGame::_play(Pawn& pawn, const DieChoicePlan& plan)
{
    const MoveResult& move = plan.preview;
    // carry_out() may remove dice beyond plan.die_ids, as for a gate break, so the played dice are
    // counted by how much the pool shrinks.
    const int dice_before = _turn.pool.size();
    _turn.carry_out(move, plan.die_ids, pawn, _pawns, _rules);
    _outcome.dice_played += dice_before - _turn.pool.size();
    _outcome.captures += move.victims().size();
    _hash(pawn.id);
    _hash(move.new_progress);
    _hash(move.captured_pawn);
    if (_variant)
        _land(pawn);
    if (!move.finishes || !RuleEngine::has_player_won(_turn.seat, _pawns))
        return;
    release_hostages_of_finisher(_turn.seat, _pawns, _rules);
    const FinishVerdict verdict = _ranking.rank(_turn.seat, _rules);
    _is_over = verdict.game_over;
    _outcome.ranking = verdict.ranking;
    if (_variant) {
        _variant->seat_finished(_turn.seat);
        _variant->set_active_seats(_ranking.remaining_players);
    }
}

// Used with a variant

bool SeededGame::_use_item(std::string_view phase)
{
    if (!_variant)
        return false;
    const ItemTurn turn{_turn.seat, phase, _pawns, _turn.pool, _turn.locked_pawn_ids, _rules};
    const auto choice = _variant->choose_activation(turn, _difficulties[_turn.seat], _random);
    return choice && _variant->activate(turn, choice->slot, choice->target, choice->second_target, _turn.pool).ok;
}

void SeededGame::_land(Pawn& pawn)
{
    _variant->on_pawn_landed(pawn, _pawns, _rules);
    _variant->answer_for_computer(_pawns, _rules);
}

/// Adds the value to the signature.
void SeededGame::_hash(int value)
{
    // Mixes the value into all that came before, so the order of the values matters too. The
    // product wraps as unsigned arithmetic, and the shift brings high bits back down to the low
    // ones.
    _outcome.signature = (_outcome.signature ^ std::uint64_t(value + 2)) * 0x9E3779B97F4A7C15u;
    _outcome.signature ^= _outcome.signature >> 29;
}
