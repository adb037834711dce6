/*
 * Tries pawns against dice to find which pawns, dice or values still give a legal move. The public
 * methods build a Position from the pawns once and put their questions to judge_move, mostly by
 * way of _can_play and _anyone_can_play. find_wasted_die_ids goes one step further and first plays
 * the chosen move on a copy, and find_wasted_die_id narrows its result to a single die.
 */
#include "game/rules/moves.h"
#include "game/rules/rule_engine.h"

// What a seat can do with a whole pool of dice.

static bool _can_play(const Position& position, const Pawn& pawn, int seat, int die_value, const Ids& locked_pawn_ids,
    bool double_six_active)
{
    // Seat and lock are tested first, so judge_move sees just the unlocked pawns of the seat.
    return pawn.player == seat && !locked_pawn_ids.contains(pawn.id)
        && judge_move(position, pawn, die_value, double_six_active).legal;
}

static bool _anyone_can_play(
    const Position& position, int seat, int die_value, const Ids& locked_pawn_ids, bool double_six_active)
{
    return std::any_of(position.pawns().begin(), position.pawns().end(), [&](const Pawn& pawn) {
        return _can_play(position, pawn, seat, die_value, locked_pawn_ids, double_six_active);
    });
}

Few<LegalTarget, 16> RuleEngine::get_legal_target_pawns(int seat, const PawnList& all_pawns, int die_value,
    const Ids& locked_pawn_ids, bool double_six_active, const MatchRules& rules)
{
    const Position position(all_pawns, rules);
    Few<LegalTarget, 16> targets;
    for (const Pawn& pawn : all_pawns) {
        if (pawn.player != seat || locked_pawn_ids.contains(pawn.id))
            continue;
        const MoveResult preview = judge_move(position, pawn, die_value, double_six_active);
        if (preview.legal)
            targets.add({pawn, preview});
    }
    return targets;
}

bool RuleEngine::has_any_legal_move(int seat, const PawnList& all_pawns, const DieValues& values,
    const Ids& locked_pawn_ids, bool double_six_active, const MatchRules& rules)
{
    const Position position(all_pawns, rules);
    return std::any_of(values.begin(), values.end(),
        [&](int value) { return _anyone_can_play(position, seat, value, locked_pawn_ids, double_six_active); });
}

bool RuleEngine::is_dice_value_unusable(int seat, const PawnList& all_pawns, int die_value, const Ids& locked_pawn_ids,
    bool double_six_active, const MatchRules& rules)
{
    // Also true when the seat has no pawn on the list or all of its pawns are locked.
    return !_anyone_can_play(Position(all_pawns, rules), seat, die_value, locked_pawn_ids, double_six_active);
}

Ids RuleEngine::get_playable_die_ids_for_pawn(const Pawn& pawn, const PawnList& all_pawns, const DicePool& dice_pool,
    const Ids& locked_pawn_ids, bool double_six_active, const MatchRules& rules)
{
    const Position position(all_pawns, rules);
    Ids playable;
    for (const Die& die : dice_pool)
        if (_can_play(position, pawn, pawn.player, die.value, locked_pawn_ids, double_six_active))
            playable.add(die.id);
    return playable;
}

Ids RuleEngine::get_selectable_pawn_ids(int seat, const PawnList& all_pawns, const DicePool& dice_pool,
    const Ids& locked_pawn_ids, bool double_six_active, const MatchRules& rules)
{
    const Position position(all_pawns, rules);
    Ids selectable;
    for (const Pawn& pawn : all_pawns) {
        const auto moves_pawn = [&](const Die& die) {
            return _can_play(position, pawn, seat, die.value, locked_pawn_ids, double_six_active);
        };
        // One die that moves the pawn is enough, so a pawn is added once however many dice fit it.
        if (std::any_of(dice_pool.begin(), dice_pool.end(), moves_pawn))
            selectable.add(pawn.id);
    }
    return selectable;
}

Ids RuleEngine::find_wasted_die_ids(int seat, const PawnList& all_pawns, int pawn_id, int chosen_value,
    const DicePool& other_dice, const Ids& locked_pawn_ids, bool double_six_active, const MatchRules& rules)
{
    // An unknown pawn must stop here, since the result of the second find is dereferenced below.
    if (other_dice.empty() || !all_pawns.find(pawn_id))
        return {};
    // The move is played on a copy, so all_pawns stays as it was.
    PawnList board = all_pawns;
    Pawn* pawn = board.find(pawn_id);
    Ids locked = locked_pawn_ids;
    // A capturing pawn is locked for the rest of the dice, as in SeededGame::_play, so the
    // forecast must not count on it.
    if (apply_move(*pawn, chosen_value, board, double_six_active, rules).capture)
        locked.add(pawn_id);

    // Built after the move, because a Position reads the pawns when it is made and would miss a
    // later change.
    const Position position(board, rules);
    Ids wasted;
    for (const Die& die : other_dice)
        if (!_anyone_can_play(position, seat, die.value, locked, double_six_active))
            wasted.add(die.id);
    return wasted;
}

int RuleEngine::find_wasted_die_id(int seat, const PawnList& all_pawns, int pawn_id, int chosen_value,
    const DicePool& other_dice, const Ids& locked_pawn_ids, bool double_six_active, const MatchRules& rules)
{
    const Ids wasted = find_wasted_die_ids(
        seat, all_pawns, pawn_id, chosen_value, other_dice, locked_pawn_ids, double_six_active, rules);
    // Two wasted dice give -1 just as none does; a caller that must tell them apart needs
    // find_wasted_die_ids.
    return wasted.size() == 1 ? wasted[0] : -1;
}
