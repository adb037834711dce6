/*
 * Answers questions about single cells and captures, and turns a move request into a judgement on
 * a Position built for that one call. The try functions only judge. The apply functions judge
 * first and then hand the same result to carry_out together with the pawns it may change. The
 * versions that take two numbers pack them into a list and use the path for several dice.
 */
#include "game/ludo/rules/rule_engine.h"
#include "game/ludo/rules/moves.h"

using B = BoardConfig;

int RuleEngine::get_ring_index(const Pawn& pawn)
{
    // The range is checked before the index is computed, so a RING pawn with impossible fields
    // gives -1 instead of some other cell.
    return pawn.state == PawnState::RING && B::is_in_range(pawn) ? B::ring_index_of(pawn.player, pawn.progress) : -1;
}

int RuleEngine::get_home_lane_index(const Pawn& pawn)
{
    // A finished pawn counts as being in its lane: its index is FINISH_PROGRESS -
    // HOME_ENTRY_PROGRESS, one past the last lane cell before the centre.
    const bool home = pawn.state == PawnState::HOME_LANE || pawn.state == PawnState::FINI;
    return home && B::is_in_range(pawn) ? pawn.progress - B::HOME_ENTRY_PROGRESS : -1;
}

int RuleEngine::get_start_tile_index(int seat)
{
    return B::is_seat(seat) ? B::ring_index_of(seat, 0) : -1;
}

int RuleEngine::get_home_entry_ring_index(int seat)
{
    return B::is_seat(seat) ? B::ring_index_of(seat, B::HOME_ENTRY_PROGRESS) : -1;
}

template <class Test> static PawnList _pawns_that(const PawnList& all_pawns, Test test)
{
    PawnList found;
    for (const Pawn& pawn : all_pawns)
        if (test(pawn))
            found.add(pawn);
    return found;
}

PawnList RuleEngine::get_pawns_on_ring_index(int ring_index, const PawnList& all_pawns)
{
    // The state test matters when the index asked for is -1: get_ring_index() also gives -1 for
    // pawns in yards and lanes, which would otherwise match.
    return _pawns_that(all_pawns,
        [&](const Pawn& pawn) { return pawn.state == PawnState::RING && get_ring_index(pawn) == ring_index; });
}

PawnList RuleEngine::get_pawns_on_home_lane_cell(const Pawn& pawn, const PawnList& all_pawns)
{
    if (pawn.state != PawnState::HOME_LANE)
        return {};
    return _pawns_that(all_pawns, [&](const Pawn& other) {
        // Each seat has its own lane, so equal progress means the same cell only if the seat is
        // the same too.
        return other.state == PawnState::HOME_LANE && other.player == pawn.player && other.progress == pawn.progress;
    });
}

PawnList RuleEngine::get_stack_at(const Pawn& pawn, const PawnList& all_pawns)
{
    if (pawn.state == PawnState::RING)
        return get_pawns_on_ring_index(get_ring_index(pawn), all_pawns);
    return get_pawns_on_home_lane_cell(pawn, all_pawns);
}

bool RuleEngine::is_safe_ring_index(int ring_index, const MatchRules& rules)
{
    static constexpr auto SAFE = B::get_safe_ring_indices();
    return rules.safe_squares_enabled && std::find(SAFE.begin(), SAFE.end(), ring_index) != SAFE.end();
}

bool RuleEngine::is_protected_ring_index(int ring_index, const MatchRules& rules)
{
    return (rules.start_squares_protected && ring_index < B::RING_SIZE && B::is_start_ring_index(ring_index))
        || is_safe_ring_index(ring_index, rules);
}

int RuleEngine::get_barrier_owner_at(int ring_index, const PawnList& all_pawns, const MatchRules& rules)
{
    // This check must come first: barrier_owner() shifts its bit set by the index, and a shift by
    // -1 is undefined.
    const bool on_ring = ring_index >= 0 && ring_index < B::RING_SIZE;
    return on_ring ? Position(all_pawns, rules).barrier_owner(ring_index) : -1;
}

bool RuleEngine::is_barrier_at(int ring_index, const PawnList& all_pawns, const MatchRules& rules)
{
    return get_barrier_owner_at(ring_index, all_pawns, rules) != -1;
}

bool RuleEngine::is_home_lane_barrier_at(
    int seat, int home_progress, const PawnList& all_pawns, const MatchRules& rules)
{
    // Counts the pawns directly, without a Position. Only HOME_LANE pawns count, so pawns gathered
    // at the centre form no barrier.
    const auto stands_there = [&](const Pawn& pawn) {
        return pawn.state == PawnState::HOME_LANE && pawn.player == seat && pawn.progress == home_progress;
    };
    return rules.barriers_enabled
        && std::count_if(all_pawns.begin(), all_pawns.end(), stands_there) >= B::BARRIER_MIN_PAWNS;
}

bool RuleEngine::can_capture_at(int ring_index, const PawnList& victims, const MatchRules& rules)
{
    if (victims.empty() || is_protected_ring_index(ring_index, rules))
        return false;
    // While barriers are enabled, a lone victim can be captured but two or more can't. With
    // barriers disabled, the same two victims can both be captured, provided that the cell is
    // unprotected.
    return victims.size() == 1 || !rules.barriers_enabled;
}

PawnState RuleEngine::capture_destination_state(const MatchRules& rules)
{
    return rules.capture_destination == CaptureDestination::OWN_YARD ? PawnState::MAISON : PawnState::CAPTURED;
}

void RuleEngine::capture_pawn_by_effect(Pawn& victim, int captor_seat, const MatchRules& rules)
{
    // The state is set first because the captor depends on it. A victim sent to its own yard gets
    // captor -1, while a CAPTURED one keeps the captor's seat, by which get_captives_of() and
    // release_captives_of() find it.
    victim.state = capture_destination_state(rules);
    victim.progress = -1;
    victim.captor_id = victim.state == PawnState::CAPTURED ? captor_seat : -1;
}

MoveResult RuleEngine::try_move(
    const Pawn& pawn, int die_value, const PawnList& all_pawns, bool double_six_active, const MatchRules& rules)
{
    // The Position holds references to the pawns and rules. As a temporary it is gone when the
    // call returns, before apply_move() changes any pawn.
    return judge_move(Position(all_pawns, rules), pawn, die_value, double_six_active);
}

MoveResult RuleEngine::apply_move(
    Pawn& pawn, int die_value, PawnList& all_pawns, bool double_six_active, const MatchRules& rules)
{
    const MoveResult result = try_move(pawn, die_value, all_pawns, double_six_active, rules);
    carry_out(result, pawn, all_pawns, rules);
    return result;
}

MoveResult RuleEngine::try_combined_dice_move(
    const Pawn& pawn, const DieValues& values, const PawnList& all_pawns, const MatchRules& rules)
{
    return judge_combined_move(Position(all_pawns, rules), pawn, values);
}

MoveResult RuleEngine::apply_combined_dice_move(
    Pawn& pawn, const DieValues& values, PawnList& all_pawns, const MatchRules& rules)
{
    // All dice are judged together before anything changes, so an illegal combination doesn't
    // leave the pawn moved by only some of them.
    const MoveResult result = try_combined_dice_move(pawn, values, all_pawns, rules);
    carry_out(result, pawn, all_pawns, rules);
    return result;
}

MoveResult RuleEngine::try_combined_move(
    const Pawn& pawn, int a, int b, const PawnList& all_pawns, const MatchRules& rules)
{
    return try_combined_dice_move(pawn, {a, b}, all_pawns, rules);
}

MoveResult RuleEngine::apply_combined_move(Pawn& pawn, int a, int b, PawnList& all_pawns, const MatchRules& rules)
{
    return apply_combined_dice_move(pawn, {a, b}, all_pawns, rules);
}
