/*
 * Turns legal moves into choices for a player: which pawn a six should move, which dice a chosen
 * die takes with it, and where a pawn can get to with the dice left. The last is a breadth-first
 * search that asks plan_die_choice() about every step, so a previewed path spends dice by the same
 * rules as a single choice. Boards and pools are passed in as constants, and steps are simulated
 * on copies.
 */
#include "game/ludo/rules/pawn_move_planner.h"
#include <fmt/format.h>
#include <set>

std::string PawnMovePlanner::equivalence_key(const Pawn& pawn)
{
    // The captor counts only while the pawn is captured; otherwise a leftover id would separate
    // equal pawns. A pawn of seat 1 on the ring at progress 12 gives "1:1:12:-1".
    // _are_interchangeable() compares the same things and must be changed together with this.
    const int captor = pawn.state == PawnState::CAPTURED ? pawn.captor_id : -1;
    return fmt::format("{}:{}:{}:{}", pawn.player, int(pawn.state), pawn.progress, captor);
}

static bool _are_interchangeable(const Pawn& a, const Pawn& b)
{
    return a.player == b.player && a.state == b.state && a.progress == b.progress
        && (a.state != PawnState::CAPTURED || a.captor_id == b.captor_id);
}

Few<Ids, 16> PawnMovePlanner::group_interchangeable(const Ids& pawn_ids, const PawnList& all_pawns)
{
    // Comparing with the first member is enough, because interchangeable pawns agree in all
    // compared fields. An id without a pawn matches only itself, so it never joins a group of real
    // pawns.
    const auto belongs = [&](int id, const Ids& group) {
        const Pawn* pawn = all_pawns.find(id);
        const Pawn* member = all_pawns.find(group[0]);
        return pawn && member ? _are_interchangeable(*pawn, *member) : id == group[0];
    };
    Few<Ids, 16> groups;
    for (const int id : pawn_ids) {
        Ids* group = std::find_if(groups.begin(), groups.end(), [&](const Ids& group) { return belongs(id, group); });
        if (group == groups.end())
            groups.add({id});
        else
            group->add(id);
    }
    // sole_option() relies on this order when it takes the first id as the smallest. The groups
    // themselves stay in the order in which they were first met.
    for (Ids& group : groups)
        std::sort(group.begin(), group.end());
    return groups;
}

int PawnMovePlanner::sole_option(const Ids& pawn_ids, const PawnList& all_pawns)
{
    const auto groups = group_interchangeable(pawn_ids, all_pawns);
    // An empty list of ids makes no group and so gives -1, just like pawns that differ.
    return groups.size() == 1 ? groups[0][0] : -1;
}

SixChoice PawnMovePlanner::plan_six(
    int seat, const PawnList& all_pawns, const Ids& locked_pawn_ids, bool double_six_active, const MatchRules& rules)
{
    const auto targets = RuleEngine::get_legal_target_pawns(
        seat, all_pawns, BoardConfig::ENTRY_DICE_VALUE, locked_pawn_ids, double_six_active, rules);

    SixChoice exit;
    // Leaving the yard takes priority over any capture. Among several yard pawns the smallest id
    // wins, so the choice doesn't depend on the order of the targets.
    for (const LegalTarget& target : targets)
        if (target.pawn.state == PawnState::MAISON && (exit.pawn_id == -1 || target.pawn.id < exit.pawn_id))
            exit = {SixPlan::EXIT, target.pawn.id};
    if (exit.kind == SixPlan::EXIT)
        return exit;

    SixChoice capture;
    int least_progress = 0;
    for (const LegalTarget& target : targets) {
        if (!target.preview.capture)
            continue;
        // The victim's progress is read from the board before the move. If a move has several
        // victims, only the first one counts.
        const int progress = all_pawns.find(target.preview.captured_pawn)->progress;
        const bool better =
            progress < least_progress || (progress == least_progress && target.pawn.id < capture.pawn_id);
        // The first capture is accepted unconditionally, since `least_progress` holds no real
        // value yet. After that, a victim at 12 beats one at 30, and equal progress goes to the
        // smaller pawn id.
        if (capture.kind == SixPlan::NONE || better) {
            capture = {SixPlan::CAPTURE, target.pawn.id};
            least_progress = progress;
        }
    }
    return capture;
}

DieChoicePlan PawnMovePlanner::plan_die_choice(int seat, const Pawn& pawn, const Die& chosen, const PawnList& all_pawns,
    const DicePool& dice_pool, const Ids& locked_pawn_ids, bool double_six_active, const MatchRules& rules)
{
    const SeatTurn turn(seat, all_pawns, locked_pawn_ids, double_six_active, rules);
    return plan_die_choice(turn, pawn, chosen, dice_pool);
}

DieChoicePlan PawnMovePlanner::plan_die_choice(
    const SeatTurn& turn, const Pawn& pawn, const Die& chosen, const DicePool& dice_pool)
{
    DieChoicePlan plan;
    plan.preview = turn.try_move(pawn, chosen.value);
    plan.legal = plan.preview.legal;
    plan.reason = plan.preview.reason;
    if (!plan.legal)
        return plan;
    plan.die_ids.add(chosen.id);
    if (!turn.rules().merge_wasted_dice)
        return plan;

    // The chosen die is taken out first, so that it can't be counted among the dice that its own
    // move wastes.
    DicePool others = dice_pool;
    others.remove_id(chosen.id);
    const Ids wasted = turn.dice_wasted_by(plan.preview, pawn, others);
    if (wasted.empty())
        return plan;
    // If a 4 is chosen and a 2 would become unplayable, the two are tried as one move of 6.
    DieValues values{chosen.value};
    for (const int id : wasted)
        values.add(others.find(id)->value);
    // If the merged move is illegal, the plan remains the chosen die alone, and the wasted dice
    // are not spent by it.
    const MoveResult merged = turn.try_combined_dice_move(pawn, values);
    if (!merged.legal)
        return plan;
    plan.combined = true;
    // The preview must be replaced as well, because the merged move ends elsewhere and may differ
    // in captures.
    plan.preview = merged;
    for (const int id : wasted)
        plan.die_ids.add(id);
    return plan;
}

namespace {

/// A node in the search for destinations: the board after some steps, and the dice that are left.
struct SearchNode {
    PawnList board;
    DicePool pool;
    Ids chain;
    Ids spent;
    bool combined = false;
};

}

/// The place of the pawn and the sorted values of the dice that are left.
using SearchKey = std::pair<std::pair<PawnState, int>, std::vector<int>>;

// Die ids are left out and the values sorted, so that a rest of 2 and 5 equals a rest of 5 and 2:
// both allow the same further moves.
static SearchKey _search_key(const MoveResult& landing, const DicePool& pool)
{
    const DieValues values = pool.values();
    std::vector<int> sorted(values.begin(), values.end());
    std::sort(sorted.begin(), sorted.end());
    return {{landing.new_state, landing.new_progress}, sorted};
}

static DieValues _values_of(const Ids& die_ids, const DicePool& pool)
{
    // Each id must be in the pool, as the lookup is not checked. Callers therefore pass a pool
    // from which these dice have not been removed yet.
    DieValues values;
    for (const int id : die_ids)
        values.add(pool.find(id)->value);
    return values;
}

static Ids _joined(Ids first, const Ids& second)
{
    for (const int id : second)
        first.add(id);
    return first;
}

/// Adds the destination. Of several with the same place, keeps the one with the fewest dice, then the fewest steps.
static void _offer(std::vector<Destination>& destinations, const Destination& offer)
{
    for (Destination& other : destinations) {
        if (other.new_state != offer.new_state || other.new_progress != offer.new_progress)
            continue;
        // The pairs compare dice first and steps second. A single 5 (1, 1) replaces a 2 and 3
        // played in turn (2, 2), and a merged move (2, 1) does so too. On a tie the earlier offer
        // stays.
        if (std::pair(offer.die_ids.size(), offer.chain_die_ids.size())
            < std::pair(other.die_ids.size(), other.chain_die_ids.size()))
            other = offer;
        return;
    }
    destinations.push_back(offer);
}

std::vector<Destination> PawnMovePlanner::destinations_for_pawn(int seat, int pawn_id, const PawnList& all_pawns,
    const DicePool& dice_pool, const Ids& locked_pawn_ids, bool double_six_active, const MatchRules& rules)
{
    std::vector<Destination> destinations;
    const Pawn* chosen = all_pawns.find(pawn_id);
    if (!chosen || chosen->player != seat || locked_pawn_ids.contains(pawn_id))
        return destinations;

    std::set<SearchKey> explored;
    std::vector<SearchNode> nodes{{all_pawns, dice_pool}};
    // The vector serves as a queue: nodes are appended while it is walked, so paths with fewer
    // steps are examined first. It ends because a followed step removes its dice from the pool.
    for (std::size_t next = 0; next < nodes.size(); next++) {
        // This has to be a copy, since push_back() below may move the vector's storage while
        // `pawn` still refers to the node's board.
        const SearchNode node = nodes[next];
        const Pawn& pawn = *node.board.find(pawn_id);
        DieValues tried;
        for (const int die_id : RuleEngine::get_playable_die_ids_for_pawn(
                 pawn, node.board, node.pool, locked_pawn_ids, double_six_active, rules)) {
            const Die& die = *node.pool.find(die_id);
            // Dice of equal value lead to the same place, so one of each value is enough.
            if (tried.contains(die.value))
                continue;
            tried.add(die.value);
            const DieChoicePlan plan =
                plan_die_choice(seat, pawn, die, node.board, node.pool, locked_pawn_ids, double_six_active, rules);

            Destination landing;
            landing.chain_die_ids = _joined(node.chain, {die_id});
            landing.die_id = landing.chain_die_ids[0];
            landing.die_ids = _joined(node.spent, plan.die_ids);
            // The values come from the original pool, because the node's pool no longer holds the
            // dice of earlier steps.
            landing.die_values = _values_of(landing.die_ids, dice_pool);
            landing.combined = node.combined || plan.combined;
            landing.chained = landing.chain_die_ids.size() > 1;
            landing.new_state = plan.preview.new_state;
            landing.new_progress = plan.preview.new_progress;
            landing.capture = plan.preview.capture;
            landing.preview = plan.preview;
            _offer(destinations, landing);
            if (plan.preview.capture)
                continue; // a pawn that has captured is locked

            SearchNode after{node.board, node.pool, landing.chain_die_ids, landing.die_ids, landing.combined};
            for (const int id : plan.die_ids)
                after.pool.remove_id(id);
            // The destination is already recorded, so only the continuation is dropped here. An
            // equal place with equal dice left has spent equally many dice, and the path found
            // first has no more steps than a later one.
            if (after.pool.empty() || !explored.insert(_search_key(plan.preview, after.pool)).second)
                continue;
            Pawn& moved = *after.board.find(pawn_id);
            // The step must be applied in the way it was planned, or the simulated board would
            // disagree with the preview. The values are read from the node's pool, which still has
            // these dice.
            if (plan.combined)
                RuleEngine::apply_combined_dice_move(moved, _values_of(plan.die_ids, node.pool), after.board, rules);
            else
                RuleEngine::apply_move(moved, die.value, after.board, double_six_active, rules);
            nodes.push_back(after);
        }
    }
    return destinations;
}

const Destination* PawnMovePlanner::find_landing(
    const std::vector<Destination>& destinations, PawnState state, int progress)
{
    // _offer() keeps one destination for each place, so the first match is the only one in its
    // lists. The returned pointer refers into the caller's vector and is valid only while that
    // stays unchanged.
    for (const Destination& destination : destinations)
        if (destination.new_state == state && destination.new_progress == progress)
            return &destination;
    return nullptr;
}

std::string PawnMovePlanner::landing_key(PawnState state, int progress)
{
    // Built from the same two values that find_landing() compares: progress 14 on the ring gives
    // "1:14".
    return fmt::format("{}:{}", int(state), progress);
}
