/*
 * Answers whether a seat can still use its dice, now or after a move that is only simulated.
 */
#include "game/ludo/rules/seat_turn.h"

bool SeatTurn::can_play(int die_value) const
{
    return std::any_of(pawns().begin(), pawns().end(), [&](const Pawn& pawn) { return can_play(pawn, die_value); });
}

Ids SeatTurn::dice_wasted_by(const MoveResult& move, const Pawn& pawn, const DicePool& other_dice) const
{
    if (other_dice.empty())
        return {};
    // The move is carried out on a copy, so the real pawns stay as they are.
    PawnList board = pawns();
    Pawn* moved = board.find(pawn.id);
    if (!moved)
        return {};
    carry_out(move, *moved, board, rules());
    Ids locked = _locked_pawn_ids;
    // A pawn that captures can't play the other dice, so it's locked before they are checked.
    if (move.capture)
        locked.add(pawn.id);

    const SeatTurn after(_seat, board, locked, _double_six_active, rules());
    Ids wasted;
    for (const Die& die : other_dice)
        if (!after.can_play(die.value))
            wasted.add(die.id);
    return wasted;
}
