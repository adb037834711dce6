/*
 * Answers which pawns and dice can still be used in a turn. Each query builds a SeatTurn from the
 * seat, the locked pawns and the rules, then asks it about every pawn or die concerned. The pawns
 * are taken as const and the moves are only tried, so the board stays as it was.
 */
#include "game/ludo/rules/rule_engine.h"
#include "game/ludo/rules/seat_turn.h"

// The functions that deal with all dice of a turn.

Few<LegalTarget, 16> RuleEngine::get_legal_target_pawns(int seat, const PawnList& all_pawns, int die_value,
    const Ids& locked_pawn_ids, bool double_six_active, const MatchRules& rules)
{
    const SeatTurn turn(seat, all_pawns, locked_pawn_ids, double_six_active, rules);
    Few<LegalTarget, 16> targets;
    for (const Pawn& pawn : all_pawns) {
        // Pawns that may not move are skipped before their move is judged. Each target holds a
        // copy of the pawn as it is before the move, next to the previewed result.
        if (!turn.may_move(pawn))
            continue;
        const MoveResult preview = turn.try_move(pawn, die_value);
        if (preview.legal)
            targets.add({pawn, preview});
    }
    return targets;
}

bool RuleEngine::has_any_legal_move(int seat, const PawnList& all_pawns, const DieValues& values,
    const Ids& locked_pawn_ids, bool double_six_active, const MatchRules& rules)
{
    const SeatTurn turn(seat, all_pawns, locked_pawn_ids, double_six_active, rules);
    // With no dice left the answer is false, as any_of finds nothing in an empty list.
    return std::any_of(values.begin(), values.end(), [&](int value) { return turn.can_play(value); });
}

bool RuleEngine::is_dice_value_unusable(int seat, const PawnList& all_pawns, int die_value, const Ids& locked_pawn_ids,
    bool double_six_active, const MatchRules& rules)
{
    return !SeatTurn(seat, all_pawns, locked_pawn_ids, double_six_active, rules).can_play(die_value);
}

Ids RuleEngine::get_playable_die_ids_for_pawn(const Pawn& pawn, const PawnList& all_pawns, const DicePool& dice_pool,
    const Ids& locked_pawn_ids, bool double_six_active, const MatchRules& rules)
{
    const SeatTurn turn(pawn.player, all_pawns, locked_pawn_ids, double_six_active, rules);
    Ids playable;
    // Collects ids, not values: if two dice both show 4 and the pawn can move by 4, both ids are
    // returned.
    for (const Die& die : dice_pool)
        if (turn.can_play(pawn, die.value))
            playable.add(die.id);
    return playable;
}

Ids RuleEngine::get_selectable_pawn_ids(int seat, const PawnList& all_pawns, const DicePool& dice_pool,
    const Ids& locked_pawn_ids, bool double_six_active, const MatchRules& rules)
{
    const SeatTurn turn(seat, all_pawns, locked_pawn_ids, double_six_active, rules);
    Ids selectable;
    for (const Pawn& pawn : all_pawns) {
        const auto moves_pawn = [&](const Die& die) { return turn.can_play(pawn, die.value); };
        // The search stops at the first die that moves the pawn, so a pawn is listed once however
        // many dice suit it. An empty pool selects no pawn.
        if (std::any_of(dice_pool.begin(), dice_pool.end(), moves_pawn))
            selectable.add(pawn.id);
    }
    return selectable;
}

Ids RuleEngine::find_wasted_die_ids(int seat, const PawnList& all_pawns, int pawn_id, int chosen_value,
    const DicePool& other_dice, const Ids& locked_pawn_ids, bool double_six_active, const MatchRules& rules)
{
    const Pawn* pawn = all_pawns.find(pawn_id);
    // An unknown pawn gives the same empty list as a move that wastes nothing, and
    // find_wasted_die_id() then returns -1.
    if (!pawn)
        return {};
    const SeatTurn turn(seat, all_pawns, locked_pawn_ids, double_six_active, rules);
    return turn.dice_wasted_by(turn.try_move(*pawn, chosen_value), *pawn, other_dice);
}

int RuleEngine::find_wasted_die_id(int seat, const PawnList& all_pawns, int pawn_id, int chosen_value,
    const DicePool& other_dice, const Ids& locked_pawn_ids, bool double_six_active, const MatchRules& rules)
{
    const Ids wasted = find_wasted_die_ids(
        seat, all_pawns, pawn_id, chosen_value, other_dice, locked_pawn_ids, double_six_active, rules);
    // The -1 stands for both no wasted die and several: {3} gives 3, but {3, 5} gives -1. Callers
    // that must tell these cases apart need the full list.
    return wasted.size() == 1 ? wasted[0] : -1;
}
