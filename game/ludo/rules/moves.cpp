/*
 * Judges moves in a Position without changing it, and carries out a judged move on a pawn list. A
 * judgement first rules out bad input, then looks for obstacles between start and target, and then
 * judges the landing cell, which decides captures and barriers. Progress counts from each seat's
 * own start cell, so it is converted to a ring index whenever a shared cell is examined. The
 * MoveResult is the only link between judging and carry_out(), so it should be applied to the
 * board it was judged on.
 */
#include "game/ludo/rules/moves.h"
#include "game/ludo/rules/rule_engine.h"
#include <bit>

using B = BoardConfig;

static MoveResult _refusal(std::string_view reason, int blocking_ring_index = -1)
{
    MoveResult result;
    result.reason = reason;
    result.blocking_ring_index = blocking_ring_index;
    return result;
}

static MoveResult _arrival(PawnState state, int progress)
{
    MoveResult result;
    result.legal = true;
    result.new_state = state;
    result.new_progress = progress;
    return result;
}

/// Returns the steps of a seat's path that are strictly between `from` and `to`.
static CellSet _steps_between(int from, int to)
{
    // Bit n stands for progress n. From 3 to 7 this is 128 - 16 = 112, which is bits 4, 5 and 6.
    // `from` may be -1, for a pawn in the yard, and then bit 0 is included. The guard matters when
    // both ends are equal, as the subtraction would wrap around and set high bits.
    return to - from < 2 ? 0 : (CellSet(1) << to) - (CellSet(1) << (from + 1));
}

// Captures are rare, so their code is kept out of the functions that judge all other moves, which makes those faster.

[[gnu::cold]] static void _capture(MoveResult& move, const PawnList& victims)
{
    for (const Pawn& victim : victims) {
        // `capture` doubles as the mark that the first victim is already stored, so it is set only
        // after this test. An empty list leaves the move without a capture.
        if (move.capture)
            move.extra_captured_pawns.add(std::int8_t(victim.id));
        else
            move.captured_pawn = victim.id;
        move.capture = true;
    }
}

/// Returns false if the rules don't allow capturing the enemies of `seat` on the cell.
[[gnu::cold]] static bool _capture_enemies(MoveResult& move, const Position& position, int seat, int ring_index)
{
    PawnList enemies;
    for (const Pawn& pawn : RuleEngine::get_pawns_on_ring_index(ring_index, position.pawns()))
        if (pawn.player != seat)
            enemies.add(pawn);
    // On false the move is left untouched, and the caller decides what follows: _leave_yard()
    // enters without capturing, while _land_on_ring() refuses the move.
    if (!RuleEngine::can_capture_at(ring_index, enemies, position.rules()))
        return false;
    _capture(move, enemies);
    return true;
}

[[gnu::cold]] static MoveResult _try_to_break_gate(const Position& position, int ring_index, bool double_six_active)
{
    const MatchRules& rules = position.rules();
    // All three conditions are needed: a double six, the rule that lets it break gates, and a
    // start cell that isn't protected. Under rules that protect start cells, an enemy barrier
    // there therefore holds even against a double six.
    if (!double_six_active || !rules.gate_break_on_double_six || RuleEngine::is_protected_ring_index(ring_index, rules))
        return _refusal("start_tile_blocked_by_enemy_barrier", ring_index);
    MoveResult move = _arrival(PawnState::RING, 0);
    move.gate_break = true;
    _capture(move, RuleEngine::get_pawns_on_ring_index(ring_index, position.pawns()));
    return move;
}

static MoveResult _leave_yard(const Position& position, int seat, bool double_six_active)
{
    const int cell = B::ring_index_of(seat, 0);
    const int barrier_owner = position.barrier_owner(cell);
    // Only an enemy barrier can stop a pawn from entering. The seat's own barrier lets it in, and
    // single enemies are captured if the rules allow it.
    if (barrier_owner != -1 && barrier_owner != seat)
        return _try_to_break_gate(position, cell, double_six_active);
    MoveResult move = _arrival(PawnState::RING, 0);
    move.forms_barrier = position.rules().barriers_enabled && position.has_own_pawn(seat, cell);
    // The result is ignored on purpose of the rule that entering stays legal: if the enemies can't
    // be captured, the pawn shares the cell with them.
    if (barrier_owner == -1 && position.has_enemy_pawn(seat, cell))
        _capture_enemies(move, position, seat, cell);
    return move;
}

/// Judges all moves that end on the ring, except for leaving the yard with a single die.
static MoveResult _land_on_ring(const Position& position, int seat, int progress)
{
    const int cell = B::ring_index_of(seat, progress);
    const int barrier_owner = position.barrier_owner(cell);
    if (barrier_owner != -1 && barrier_owner != seat)
        return _refusal("landing_blocked_enemy_barrier", cell);
    MoveResult move = _arrival(PawnState::RING, progress);
    move.forms_barrier = position.rules().barriers_enabled && position.has_own_pawn(seat, cell);
    // On a protected cell the capture is skipped and the move stays legal, so pawns of different
    // seats can stand there together. Elsewhere, enemies that can't be captured make the landing
    // illegal. That refusal names no cell, because no barrier owner was found on it.
    if (barrier_owner == -1 && position.has_enemy_pawn(seat, cell)
        && !RuleEngine::is_protected_ring_index(cell, position.rules())
        && !_capture_enemies(move, position, seat, cell))
        return _refusal("landing_blocked_enemy_barrier");
    return move;
}

static MoveResult _move_forward(const Position& position, const Pawn& pawn, int distance)
{
    const int seat = pawn.player;
    // Comparing with the remaining distance avoids adding an unchecked die value to the progress,
    // which could overflow. The centre must be reached exactly: from 54, a 2 finishes and a 3 is
    // refused.
    if (distance > B::FINISH_PROGRESS - pawn.progress)
        return _refusal("overshoot_home_center");
    const int target = pawn.progress + distance;
    // The target itself is not part of this test. A pawn at 10 with a 6 has 11 to 15 checked here,
    // and _land_on_ring() judges 16.
    const CellSet in_the_way = position.obstacles(seat) & _steps_between(pawn.progress, target);
    if (in_the_way) {
        // The lowest set bit is the obstacle that the pawn meets first. One in the lane has no
        // ring index, so -1 is reported for it.
        const int nearest = std::countr_zero(in_the_way);
        const bool on_ring = nearest < B::HOME_ENTRY_PROGRESS;
        return _refusal("path_blocked_by_barrier", on_ring ? B::ring_index_of(seat, nearest) : -1);
    }
    if (target < B::HOME_ENTRY_PROGRESS)
        return _land_on_ring(position, seat, target);

    // From here on the target is in the seat's own lane or at the centre, so captures are not
    // considered. A pawn already in the lane doesn't count as entering home again.
    MoveResult result = _arrival(PawnState::HOME_LANE, target);
    result.enters_home = pawn.progress < B::HOME_ENTRY_PROGRESS;
    if (target == B::FINISH_PROGRESS) {
        result.finishes = true;
        result.new_state = PawnState::FINI;
    } else {
        result.forms_barrier = position.rules().barriers_enabled && position.has_pawn_in_lane(seat, target);
    }
    return result;
}

static MoveResult _move_backward(const Position& position, const Pawn& pawn, int distance)
{
    // Going back may end on the start cell but not before it: from 4, a 4 lands on progress 0 and
    // a 5 is refused. The target is thus never negative, and the landing follows the same rules as
    // a forward move.
    if (distance > pawn.progress)
        return _refusal("reverse_before_start");
    const int target = pawn.progress - distance;
    const CellSet in_the_way = position.obstacles(pawn.player) & _steps_between(target, pawn.progress);
    if (in_the_way)
        return _refusal("path_blocked_by_barrier", B::ring_index_of(pawn.player, std::countr_zero(in_the_way)));
    return _land_on_ring(position, pawn.player, target);
}

static MoveResult _judge_plain_move(const Position& position, const Pawn& pawn, int die_value, bool double_six_active)
{
    // A six only brings a captured pawn back to its own yard. It needs another six to reach the
    // ring.
    if (pawn.state == PawnState::CAPTURED)
        return die_value == B::ENTRY_DICE_VALUE ? _arrival(PawnState::MAISON, -1)
                                                : _refusal("needs_six_to_escape_capture");
    if (pawn.state == PawnState::MAISON)
        return die_value == B::ENTRY_DICE_VALUE ? _leave_yard(position, pawn.player, double_six_active)
                                                : _refusal("needs_six_to_enter");
    return _move_forward(position, pawn, die_value);
}

/// Kept out of judge_move(), so that games without a variant are not slowed down.
[[gnu::cold]] static MoveResult _judge_modified_move(
    const Position& position, const Pawn& pawn, int die_value, bool double_six_active)
{
    const MoveModifiers& modifiers = *position.rules().move_modifiers;
    // The block is asked about first and applies in the yard and in captivity too. The direction
    // matters only on the ring, so a pawn in the lane moves forward even if the variant reverses
    // its seat.
    if (const auto reason = modifiers.move_block_reason(pawn); !reason.empty())
        return _refusal(reason);
    if (pawn.state == PawnState::RING && modifiers.direction_for(pawn) == MoveModifiers::REVERSE)
        return _move_backward(position, pawn, die_value);
    return _judge_plain_move(position, pawn, die_value, double_six_active);
}

MoveResult judge_move(const Position& position, const Pawn& pawn, int die_value, bool double_six_active)
{
    // This comes first because the functions below use the seat and progress for cell lookups and
    // bit shifts without checking them again. Finished pawns are also sorted out before a variant
    // is consulted.
    if (!B::is_in_range(pawn))
        return _refusal("invalid_pawn");
    if (die_value < 1)
        return _refusal("invalid_die");
    if (pawn.state == PawnState::FINI)
        return _refusal("pawn_already_finished");
    if (position.rules().move_modifiers)
        return _judge_modified_move(position, pawn, die_value, double_six_active);
    return _judge_plain_move(position, pawn, die_value, double_six_active);
}

/// A six brings the pawn to its start cell, and the other dice move it on from there. It captures nothing on the start
/// cell, which it only passes.
static MoveResult _leave_yard_and_go_on(const Position& position, int seat, const DieValues& values, int distance)
{
    if (!values.contains(B::ENTRY_DICE_VALUE))
        return _refusal("needs_six_to_enter");
    // One six is used up by leaving the yard. With 6 and 3 the distance is 9 and the target is 3.
    // A lone six gives 0 and is refused here, as is a sum that would carry the pawn into its lane.
    const int target = distance - B::ENTRY_DICE_VALUE;
    if (target < 1 || target >= B::HOME_ENTRY_PROGRESS)
        return _refusal("invalid_combined_distance");
    // Starting from -1 includes the start cell, so for target 3 the steps 0, 1 and 2 must be free.
    const CellSet in_the_way = position.obstacles(seat) & _steps_between(-1, target);
    if (in_the_way)
        return _refusal("path_blocked_by_barrier", B::ring_index_of(seat, std::countr_zero(in_the_way)));
    return _land_on_ring(position, seat, target);
}

MoveResult judge_combined_move(const Position& position, const Pawn& pawn, const DieValues& values)
{
    // No value counts for more than the whole path, so the sum can't overflow, whatever a file or a peer has sent.
    int distance = 0;
    for (const int value : values) {
        if (value < 1)
            return _refusal("invalid_die");
        distance += std::min(value, B::FINISH_PROGRESS + 1);
    }
    // A yard pawn with impossible fields skips this branch, so that judge_move() reports
    // "invalid_pawn". Without any values the distance is 0, which judge_move() refuses as
    // "invalid_die".
    if (pawn.state == PawnState::MAISON && B::is_in_range(pawn))
        return _leave_yard_and_go_on(position, pawn.player, values, distance);
    return judge_move(position, pawn, distance, false);
}

void carry_out(const MoveResult& move, Pawn& pawn, PawnList& all_pawns, const MatchRules& rules)
{
    if (!move.legal)
        return;
    pawn.state = move.new_state;
    pawn.progress = move.new_progress;
    // A pawn back in its yard has no captor, so the old id must not linger.
    if (pawn.state == PawnState::MAISON)
        pawn.captor_id = -1;
    if (!move.capture)
        return;
    // Victims are looked up by id in the given list, and ids that aren't in it are skipped. The
    // moving pawn's seat is passed on as the captor, and the rules decide where the victims go.
    for (const int id : move.victims())
        if (Pawn* victim = all_pawns.find(id))
            RuleEngine::capture_pawn_by_effect(*victim, pawn.player, rules);
}
