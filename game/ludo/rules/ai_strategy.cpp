/*
 * Picks the die and pawn that a computer player uses. Each die is paired with each pawn that may
 * move, and SeatTurn::try_move() previews the pairs. Depending on the difficulty, either a random
 * legal pair is drawn, or all pairs are judged and the highest score wins. The heuristic score
 * also replays the move on a copy of the board and counts the die values with which other seats
 * could capture the pawn.
 */
#include "game/ludo/rules/ai_strategy.h"

using B = BoardConfig;

namespace {

/// A die and a pawn of the seat. The move may be illegal.
struct Pairing {
    // Points into the caller's dice pool, so a pairing must not outlive it. The candidate made
    // from it holds copies instead.
    const Die* die;
    const Pawn* pawn;

    AiCandidate judged_on(const SeatTurn& turn) const
    {
        return {die->id, die->value, *pawn, turn.try_move(*pawn, die->value)};
    }
};
using Pairings = Few<Pairing, 64>;

}

/// Returns all pairs of a die and a pawn that isn't locked: dice in the order of the pool, pawns in board order.
static Pairings _pairings(const SeatTurn& turn, const DicePool& dice_pool)
{
    Few<const Pawn*, 16> pawns;
    for (const Pawn& pawn : turn.pawns())
        if (turn.may_move(pawn))
            pawns.add(&pawn);
    // 16 dice times 4 pawns of a seat fill the 64 places exactly; add() would silently drop
    // further pairs.
    Pairings pairings;
    for (const Die& die : dice_pool)
        for (const Pawn* pawn : pawns)
            pairings.add({&die, pawn});
    return pairings;
}

/// Tries the pairs in random order and returns the first legal move. Each legal move is equally likely, and not all
/// pairs have to be judged.
static std::optional<AiCandidate> _any(const SeatTurn& turn, Pairings& pairings, Random& random)
{
    while (!pairings.empty()) {
        Pairing& drawn = pairings[int(random.below(std::uint32_t(pairings.size())))];
        const AiCandidate candidate = drawn.judged_on(turn);
        if (candidate.preview.legal)
            return candidate;
        // `drawn` is a reference into the list, so this overwrites the illegal pair with the last
        // one. If index 1 of 4 fails, pair 3 takes its place and 3 pairs remain. Each failed draw
        // shortens the list, so the loop ends even if no move is legal.
        drawn = pairings[pairings.size() - 1];
        pairings.remove_at(pairings.size() - 1);
    }
    return {};
}

/// Returns the legal move with the highest score, the first of them if several have it.
template <class Score>
static std::optional<AiCandidate> _best(const SeatTurn& turn, const Pairings& pairings, Score score_of)
{
    std::optional<AiCandidate> best;
    double best_score = 0;
    for (const Pairing& pairing : pairings) {
        const AiCandidate candidate = pairing.judged_on(turn);
        if (!candidate.preview.legal)
            continue;
        const double score = score_of(candidate);
        // Scores can be negative, so the first legal move must be taken without comparing it to
        // the initial 0. The strict comparison keeps the earlier pair on a tie.
        if (!best || score > best_score) {
            best = candidate;
            best_score = score;
        }
    }
    return best;
}

std::optional<AiCandidate> AiStrategy::choose_die_and_pawn(AiDifficulty difficulty, int seat, const PawnList& all_pawns,
    const DicePool& dice_pool, const Ids& locked_pawn_ids, bool double_six_active, const MatchRules& rules,
    Random& random)
{
    const SeatTurn turn(seat, all_pawns, locked_pawn_ids, double_six_active, rules);
    return choose_die_and_pawn(difficulty, turn, dice_pool, random);
}

std::optional<AiCandidate> AiStrategy::choose_die_and_pawn(
    AiDifficulty difficulty, const SeatTurn& turn, const DicePool& dice_pool, Random& random)
{
    Pairings pairings = _pairings(turn, dice_pool);
    switch (difficulty) {
    case AiDifficulty::GREEDY:
        return _best(turn, pairings, score_greedy);
    case AiDifficulty::HEURISTIC:
        return _best(turn, pairings,
            [&](const AiCandidate& candidate) { return score_heuristic(candidate, turn.pawns(), turn.rules()); });
    case AiDifficulty::RANDOM:
        break;
    }
    return _any(turn, pairings, random);
}

static bool _is_off_board(const Pawn& pawn)
{
    return pawn.state == PawnState::MAISON || pawn.state == PawnState::CAPTURED;
}

double AiStrategy::score_greedy(const AiCandidate& candidate)
{
    const MoveResult& move = candidate.preview;
    // The flags count as 0 or 1. Without a capture the sum is at most 500 + 200 + 100 + 50 + 56 =
    // 906, so a capturing move always beats one that captures nothing. `candidate.pawn` is the
    // pawn before the move, hence the 50 for bringing it onto the board.
    return 1000 * move.capture + 500 * move.finishes + 200 * move.enters_home + 100 * move.forms_barrier
        + 50 * _is_off_board(candidate.pawn) + move.new_progress;
}

double AiStrategy::score_heuristic(const AiCandidate& candidate, const PawnList& all_pawns, const MatchRules& rules)
{
    const MoveResult& move = candidate.preview;
    double score = 600 * move.finishes + 250 * move.enters_home + 150 * move.forms_barrier
        + 60 * _is_off_board(candidate.pawn) + move.new_progress;
    // The further a victim has come, the more its capture is worth: at progress 40 it adds 800 +
    // 600 = 1400. max() keeps a progress of -1 from lowering the bonus.
    if (const Pawn* victim = move.capture ? all_pawns.find(move.captured_pawn) : nullptr)
        score += 800 + 15 * std::max(victim->progress, 0);
    // Two dangerous die values out of six cost 180 * 2 / 6 = 60 points, which can push a quiet
    // move below zero.
    if (move.new_state == PawnState::RING)
        score -= 180 * capture_risk_after(candidate.pawn.id, candidate.pawn.player, all_pawns, move, rules);
    return score;
}

/// True if the die would bring the pawn to the ring cell, forwards or backwards, with nothing in its way.
static bool _could_land_on(int ring_index, const Pawn& pawn, int die_value)
{
    if (!B::is_in_range(pawn))
        return false;
    if (pawn.state == PawnState::MAISON)
        return die_value == B::ENTRY_DICE_VALUE && ring_index == B::ring_index_of(pawn.player, 0);
    // Only compares cells; the caller lets the rules decide whether the move exists. Stepping back
    // past the start wraps around: seat 0 at progress 2 with a 5 gives -3, which is cell 49.
    return ring_index == B::ring_index_of(pawn.player, pawn.progress + die_value)
        || ring_index == B::ring_index_of(pawn.player, pawn.progress - die_value);
}

double AiStrategy::capture_risk_after(
    int pawn_id, int seat, const PawnList& all_pawns, const MoveResult& move, const MatchRules& rules)
{
    // The move is played on a copy, so the caller's pawns stay as they are.
    PawnList board = all_pawns;
    Pawn* pawn = board.find(pawn_id);
    if (!pawn)
        return 0;
    pawn->state = move.new_state;
    pawn->progress = move.new_progress;
    const int ring_index = RuleEngine::get_ring_index(*pawn);
    if (ring_index == -1)
        return 0;

    // The cell comparison comes first, so that the costlier try_move() runs only for enemies that
    // could reach the pawn.
    const auto is_dangerous = [&](int value) {
        return std::any_of(board.begin(), board.end(), [&](const Pawn& enemy) {
            return enemy.player != seat && _could_land_on(ring_index, enemy, value)
                && RuleEngine::try_move(enemy, value, board, false, rules).captured_pawn == pawn_id;
        });
    };
    // Counts die values, not enemies: two enemies that both need a 3 add one, not two.
    int dangerous = 0;
    for (int value = 1; value <= 6; value++)
        dangerous += is_dangerous(value);
    return dangerous / 6.0;
}
