/*
 * Runs the dice of one seat's turn and keeps the order of seats and finishers. After begin(),
 * take_roll() fills the pool, play() or carry_out() spends it, and next_step() or
 * take_bonus_roll() tells whether the seat goes on. The caller has to act on the returned step,
 * since nothing here starts the next roll or turn.
 */
#include "game/ludo/rules/turn.h"

// Resets all other fields to their defaults. next_die_id is read before the assignment, so die ids
// don't repeat between turns.
void Turn::begin(int next_seat)
{
    *this = {.seat = next_seat, .next_die_id = next_die_id};
}

TurnStep Turn::take_roll(const DieValues& roll, const MatchRules& rules)
{
    roll_chain_count++;
    bonus_roll_earned = false;
    // A bust also loses the unplayed dice of earlier rolls in the chain.
    if (RuleEngine::busts_roll_chain(roll, roll_chain_count, rules)) {
        pool.clear();
        return TurnStep::PASS;
    }
    for (const int value : roll)
        pool.add({next_die_id++, value});
    // Stays set for the rest of the turn, even if a later roll has no double six.
    double_six_active |= roll.size() == 2 && roll[0] == 6 && roll[1] == 6;
    if (!RuleEngine::grants_reroll(roll, rules))
        return TurnStep::MOVE;
    // If the rules grant the reroll after the move, the dice are played first and
    // take_bonus_roll() redeems it. Otherwise the seat rolls again at once and keeps these dice.
    bonus_roll_earned = rules.rerolls_after_move();
    return bonus_roll_earned ? TurnStep::MOVE : TurnStep::ROLL;
}

bool Turn::can_move(const PawnList& pawns, const MatchRules& rules) const
{
    return RuleEngine::has_any_legal_move(seat, pawns, pool.values(), locked_pawn_ids, double_six_active, rules);
}

DieChoicePlan Turn::plan(const Pawn& pawn, const Die& die, const PawnList& pawns, const MatchRules& rules) const
{
    return PawnMovePlanner::plan_die_choice(seat, pawn, die, pawns, pool, locked_pawn_ids, double_six_active, rules);
}

MoveResult Turn::play(Pawn& pawn, const DicePool& dice, PawnList& pawns, const MatchRules& rules)
{
    const MoveResult move = dice.size() > 1
        ? RuleEngine::try_combined_dice_move(pawn, dice.values(), pawns, rules)
        : RuleEngine::try_move(pawn, dice[0].value, pawns, double_six_active, rules);
    Ids die_ids;
    for (const Die& die : dice)
        die_ids.add(die.id);
    if (move.legal)
        carry_out(move, die_ids, pawn, pawns, rules);
    return move;
}

void Turn::carry_out(const MoveResult& move, const Ids& die_ids, Pawn& pawn, PawnList& pawns, const MatchRules& rules)
{
    ::carry_out(move, pawn, pawns, rules);
    for (const int id : die_ids)
        pool.remove_id(id);
    if (move.gate_break) // takes both dice of the double six
        pool.remove_value(BoardConfig::ENTRY_DICE_VALUE);
    if (move.capture)
        locked_pawn_ids.add(pawn.id);
}

bool Turn::take_bonus_roll(const PawnList& pawns)
{
    // A seat that has finished has nothing left to roll for.
    if (!std::exchange(bonus_roll_earned, false) || RuleEngine::has_player_won(seat, pawns))
        return false;
    pool.clear();
    return true;
}

TurnStep Turn::next_step(const PawnList& pawns, const MatchRules& rules)
{
    // Asked first, so that a bonus roll isn't used up, and the pool isn't cleared, while a die can
    // still be played.
    if (can_move(pawns, rules))
        return TurnStep::MOVE;
    return take_bonus_roll(pawns) ? TurnStep::ROLL : TurnStep::PASS;
}

FinishVerdict RankingSnapshot::rank(int seat, const MatchRules& rules)
{
    finish_order.add(seat);
    remaining_players.remove(seat);
    return RuleEngine::resolve_finish(finish_order, remaining_players, rules);
}

// Searches from the seat's place among all seats, so it also works for one that has just finished.
// With seats 0, 1, 2, 3, of which 0 and 2 remain, seat 3 wraps round to seats[(3 + 1) % 4], which
// is 0.
int RankingSnapshot::next_after(int seat, const Seats& seats) const
{
    const int index = int(std::find(seats.begin(), seats.end(), seat) - seats.begin());
    for (int step = 1; step < seats.size(); step++)
        if (const int next = seats[(index + step) % seats.size()]; remaining_players.contains(next))
            return next;
    return seat;
}

PawnList release_hostages_of_finisher(int seat, PawnList& pawns, const MatchRules& rules)
{
    const bool plays_on = rules.win_format == WinFormat::FULL_RANKING && rules.release_hostages_on_finish;
    return plays_on ? RuleEngine::release_captives_of(seat, pawns) : PawnList();
}

PawnList withdraw_pawns(int seat, PawnList& pawns)
{
    PawnList moved = RuleEngine::release_captives_of(seat, pawns);
    for (Pawn& pawn : pawns)
        if (pawn.player == seat && pawn.state == PawnState::RING) {
            // Overwrites the entry with a fresh pawn of the same id and player. Pawns in other
            // states, such as the home lane, are left alone.
            pawn = BoardConfig::create_pawn(pawn.id, pawn.player);
            moved.add(pawn);
        }
    return moved;
}
