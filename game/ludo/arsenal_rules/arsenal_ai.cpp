/*
 * Decides for a computer player which item to use and where, whether to step through a portal, and
 * what to give up for a new item. choose_activation asks _propose about each usable slot; an
 * evaluator there finds its best target and puts a value on it, and the highest value wins. These
 * values share one scale, so a changed base shifts the choice between items. The cell items rest
 * on a rough count of which pawns may soon land where. Session and turn are only read.
 */
#include "game/ludo/arsenal_rules/arsenal_ai.h"
#include "game/ludo/arsenal_rules/item_effects.h"

using B = BoardConfig;

namespace {

constexpr double REACH_NEAR = 1; ///< weight of a cell that a pawn reaches with one die
constexpr double REACH_FAR = 0.5; ///< weight of a cell that takes two dice
constexpr int REACH = 6; ///< the highest value of a die
// Measured in points of AiStrategy::score_greedy.
constexpr double TURBO_MIN_GAIN = 40;
constexpr double DEVICE_MIN_SCORE = 1;
constexpr double PORTAL_MIN_NET = 4;
constexpr int PORTAL_SAFE_GAIN = 8;
// A pawn that threatens nobody has to have come this far to be worth freezing.
constexpr int GEL_MIN_PROGRESS = 20;
constexpr double GEL_THREAT_WEIGHT = 25;
// The chance of one face, with a little added so that rounding does not tip the comparison.
constexpr double ONE_DIE_VALUE = 1 / 6. + 0.0001;

// The best target found so far. The starting value is also the bar: from 0, only candidates above
// 0 get in, and `target` stays -1 when none does.
struct Proposal {
    double value = 0;
    int target = -1;
    int second_target = -1;

    /// Replaces this proposal by another one if that has a higher value.
    void consider(double other_value, int other_target, int other_second_target = -1)
    {
        // Strictly higher, so among equals the first one stays.
        if (other_value > value)
            *this = {other_value, other_target, other_second_target};
    }
    /// Returns the proposal with the value `base + factor * value`, or nothing if `value` is below `least`.
    std::optional<Proposal> with_base(double base, double factor = 1, double least = 0) const
    {
        // The bar `least` is held against the raw value, before base and factor are applied.
        if (target < 0 || value < least)
            return {};
        return Proposal{base + factor * value, target, second_target};
    }
};
using Proposed = std::optional<Proposal>;

/// How likely a pawn of each seat is to land on each cell soon.
using Reach = std::array<std::array<double, B::PLAYER_COUNT>, B::RING_SIZE>;

}

/// Calls `visit(cell, weight)` for each ring cell that the pawn can reach with one or two dice.
template <class Visit> static void _for_reach(const Pawn& pawn, Visit visit)
{
    if (pawn.state != PawnState::RING)
        return;
    // Stops one cell before the way home, where a pawn leaves the ring: one that is 3 short of the
    // entry gets 2 steps. On the entry or past it, the limit is below 1 and nothing is visited.
    // Whether the way is blocked is not asked.
    const int last = std::min(2 * REACH, B::HOME_ENTRY_PROGRESS - 1 - pawn.progress);
    for (int steps = 1; steps <= last; steps++)
        visit(B::ring_index_of(pawn.player, pawn.progress + steps), steps <= REACH ? REACH_NEAR : REACH_FAR);
}

// Weights add up by seat: a cell 3 ahead of one pawn and 9 ahead of another of the same seat gets
// 1 + 0.5 = 1.5.
static Reach _reach_of(const PawnList& pawns)
{
    Reach reach{};
    for (const Pawn& pawn : pawns)
        _for_reach(
            pawn, [&](int cell, double weight) { reach[std::size_t(cell)][std::size_t(pawn.player)] += weight; });
    return reach;
}

static double _reach_of_others(const Reach& reach, int cell, int seat)
{
    // Written out for exactly four seats; it has to change with B::PLAYER_COUNT.
    const auto& by_seat = reach[std::size_t(cell)];
    return by_seat[0] + by_seat[1] + by_seat[2] + by_seat[3] - by_seat[std::size_t(seat)];
}

// The dice

static std::optional<double> _best_score(const ItemTurn& turn, const DicePool& dice_pool)
{
    // Judged by the greedy strategy whatever the player's difficulty, so that scores before and
    // after an item can be compared. Nothing when no move is legal.
    const SeatTurn seat_turn(turn.seat, turn.pawns, turn.locked_pawn_ids, false, turn.rules);
    const auto move = AiStrategy::choose_die_and_pawn(AiDifficulty::GREEDY, seat_turn, dice_pool, chance());
    return move ? std::optional(AiStrategy::score_greedy(*move)) : std::nullopt;
}

static Proposed _evaluate_turbo(const ItemTurn& turn, const ItemDefinition& item)
{
    constexpr double FREES_THE_SEAT = 500;
    // A copy: the dice are only multiplied to see what would come of it.
    DicePool boosted = turn.dice_pool;
    for (Die& die : boosted)
        die.value *= item.factor;
    const auto now = _best_score(turn, turn.dice_pool);
    const auto later = _best_score(turn, boosted);
    if (!later)
        return {};
    // When the seat cannot move now but could with the boosted dice, there is no score to
    // subtract, and a fixed high value stands in. Otherwise the difference counts: from 130 to 155
    // is 25, too little for TURBO_MIN_GAIN. The proposal has no target, so it does not go through
    // with_base, which would drop it.
    const double gain = now ? *later - *now : FREES_THE_SEAT;
    return gain >= TURBO_MIN_GAIN ? Proposed(Proposal{gain}) : std::nullopt;
}

static Proposed _evaluate_reverser(const ArsenalSession& session, const ItemTurn& turn)
{
    constexpr double FREES_THE_SEAT = 200, CAPTURES = 700;
    // Moving backwards without a capture is only worth an item when the ordinary dice allow no
    // move at all.
    const bool is_stuck = !RuleEngine::has_any_legal_move(
        turn.seat, turn.pawns, turn.dice_pool.values(), turn.locked_pawn_ids, false, turn.rules);
    Proposal best;
    // A capture is worth more the further its victim has come: 700 + 10 * 30 = 1000 for one at
    // progress 30. Even the least capture beats freeing the seat, at 200.
    for (const int pawn_id : ReverserEffect().eligible_pawns(session, turn))
        for (const DieChoicePlan& plan : ReverserEffect::plans(*turn.pawns.find(pawn_id), session, turn))
            if (plan.legal && plan.preview.capture)
                best.consider(
                    CAPTURES + 10 * std::max(turn.pawns.find(plan.preview.captured_pawn)->progress, 0), pawn_id);
            else if (plan.legal && is_stuck)
                best.consider(FREES_THE_SEAT, pawn_id);
    return best.with_base(0);
}

// Cells

static Proposed _evaluate_mine(const ArsenalSession& session, const ItemTurn& turn)
{
    const Reach reach = _reach_of(turn.pawns);
    Proposal best;
    // A cell that no other seat reaches has the value 0 and is not taken. The seat's own reach is
    // left out but does not count against the cell.
    for (const int cell : list_of(MineEffect::valid_cells(session, turn)))
        best.consider(_reach_of_others(reach, cell, turn.seat), cell);
    return best.with_base(100);
}

/// Prefers cells where opponents that have come far are likely to land. The device pushes by `back` cells.
static Proposed _evaluate_hostile_device(const ArsenalSession& session, const ItemTurn& turn, double base, int back)
{
    // Each landing counts more the further the pawn has come: at progress 26 twice as much as at
    // 0.
    std::array<double, B::RING_SIZE> victims{};
    CellSet own_cells = 0;
    for (const Pawn& pawn : turn.pawns)
        if (pawn.player != turn.seat)
            _for_reach(pawn,
                [&](int cell, double weight) { victims[std::size_t(cell)] += weight * (1 + pawn.progress / 26.); });
        else if (const int cell = RuleEngine::get_ring_index(pawn); cell >= 0)
            own_cells |= set_of(cell);
    Proposal best;
    for (const int cell : list_of(DeviceEffect::valid_cells(session, turn))) {
        // Where a pushed pawn would end up. Adding the ring's size first keeps the remainder from
        // being negative: cell 2 with a push of 4 gives RING_SIZE - 2.
        const int behind = (cell - back + B::RING_SIZE) % B::RING_SIZE;
        // A victim pushed onto one of the seat's own pawns would be no gain, so such cells are
        // passed over. Without a push the question does not arise.
        const bool hits_own_pawn = back > 0 && (own_cells >> behind & 1);
        if (!hits_own_pawn)
            best.consider(victims[std::size_t(cell)], cell);
    }
    // An opponent at progress 26 within one die gives 2, hence base + 20. One at progress 0 that
    // needs two dice gives 0.5, which alone is too little.
    return best.with_base(base, 10, DEVICE_MIN_SCORE);
}

static Proposed _evaluate_tremplin(const ArsenalSession& session, const ItemTurn& turn)
{
    const Reach reach = _reach_of(turn.pawns);
    Proposal best;
    // What helps the seat would help others too, so their reach is subtracted: 1.5 of its own
    // against 0.5 leaves 1, just enough, and gives 70 + 10 = 80.
    for (const int cell : list_of(DeviceEffect::valid_cells(session, turn)))
        best.consider(
            reach[std::size_t(cell)][std::size_t(turn.seat)] - _reach_of_others(reach, cell, turn.seat), cell);
    return best.with_base(70, 10, DEVICE_MIN_SCORE);
}

/// Returns the likely gain of the seat's own pawns from jumping from `from` to `to`, minus that of the other seats.
static double _portal_gain(const Reach& reach, int seat, int from, int to, int longest_jump)
{
    double gain = 0;
    for (int other = 0; other < B::PLAYER_COUNT; other++) {
        // Measured along each seat's own way, since the same two cells may be a step forward for
        // one and backward for another. Jumps back or beyond the limit count as nothing, as
        // choose_portal_traverse declines them too. An own jump of 10 with weight 1 and an
        // opponent's of 6 with weight 0.5 give 10 - 3 = 7.
        const int jump = ArsenalSession::progress_on_ring(other, to) - ArsenalSession::progress_on_ring(other, from);
        if (jump > 0 && jump <= longest_jump)
            gain += (other == seat ? 1 : -1) * jump * reach[std::size_t(from)][std::size_t(other)];
    }
    return gain;
}

static Proposed _evaluate_portals(const ArsenalSession& session, const ItemTurn& turn)
{
    const Reach reach = _reach_of(turn.pawns);
    const std::vector<int> cells = list_of(DeviceEffect::valid_cells(session, turn));
    const int longest_jump = session.config.portal_max_progress_jump;
    Proposal best;
    // Each pair is looked at once; as a portal can be entered at either end, the gains of both
    // directions are added.
    for (auto a = cells.begin(); a != cells.end(); ++a)
        for (auto b = a + 1; b != cells.end(); ++b)
            if (DeviceEffect::ring_gap(*a, *b) <= session.config.portal_max_gap)
                best.consider(_portal_gain(reach, turn.seat, *a, *b, longest_jump)
                        + _portal_gain(reach, turn.seat, *b, *a, longest_jump),
                    *a, *b);
    return best.with_base(75, 1, PORTAL_MIN_NET);
}

// Pawns

/// Only worthwhile if another seat has a mine in its bag.
static Proposed _evaluate_shield(const ArsenalSession& session, const ItemTurn& turn)
{
    bool is_threatened = false;
    for (int seat = 0; seat < B::PLAYER_COUNT; seat++)
        is_threatened |= seat != turn.seat && session.inventory.find(seat, ItemId::MINE) >= 0;
    // Starts below 0, so that a pawn still at progress 0 can be chosen. Without a threat nothing
    // is considered, the target stays -1 and with_base returns nothing.
    Proposal best{-1};
    if (is_threatened)
        for (const int pawn_id : ShieldEffect().eligible_pawns(session, turn))
            if (const Pawn& pawn = *turn.pawns.find(pawn_id); pawn.state == PawnState::RING)
                best.consider(pawn.progress, pawn_id);
    return best.with_base(50);
}

/// Returns how many values of a die would let the pawn capture one of the seat's pawns.
static int _capture_threat(const Position& position, const Pawn& pawn, const ItemTurn& turn)
{
    int values = 0;
    for (int value = 1; value <= REACH; value++) {
        const MoveResult move = judge_move(position, pawn, value, false);
        // Adds 1 for each value that captures one of this seat's pawns; captures among the other
        // seats do not count. The captured pawn is looked up only after a capture is certain.
        values += move.legal && move.capture && turn.pawns.find(move.captured_pawn)->player == turn.seat;
    }
    return values;
}

static Proposed _evaluate_gel(const ArsenalSession& session, const ItemTurn& turn)
{
    const Position position(turn.pawns, turn.rules);
    Proposal best;
    for (const int pawn_id : FreezeAttackEffect().eligible_pawns(session, turn)) {
        const Pawn& pawn = *turn.pawns.find(pawn_id);
        const int threat = _capture_threat(position, pawn, turn);
        if (threat == 0 && pawn.progress < GEL_MIN_PROGRESS)
            continue;
        // At progress 30 with two dangerous values: 30 + 25 * 2 = 80, or 40 behind a shield, which
        // makes 140 or 100 with the base.
        const double score = pawn.progress + GEL_THREAT_WEIGHT * threat;
        best.consider(session.pawn_effects.has_shield(pawn_id) ? score / 2 : score, pawn_id);
    }
    return best.with_base(60);
}

// Leads each item to its evaluator. The push is what tells the two hostile devices apart: RESSORT
// passes the configured number of cells, GLACE passes 0 and so skips the test for own pawns. An
// item without an evaluator is never proposed.
static Proposed _propose(const ArsenalSession& session, const ItemTurn& turn, ItemId item)
{
    switch (item) {
    case ItemId::MINE:
        return _evaluate_mine(session, turn);
    case ItemId::TURBO:
        return _evaluate_turbo(turn, *ItemCatalog::shared().get_def(item));
    case ItemId::REVERSER:
        return _evaluate_reverser(session, turn);
    case ItemId::SHIELD:
        return _evaluate_shield(session, turn);
    case ItemId::RESSORT:
        return _evaluate_hostile_device(session, turn, 80, session.config.ressort_back);
    case ItemId::TREMPLIN:
        return _evaluate_tremplin(session, turn);
    case ItemId::PORTAILS:
        return _evaluate_portals(session, turn);
    case ItemId::GLACE:
        return _evaluate_hostile_device(session, turn, 85, 0);
    case ItemId::GEL:
        return _evaluate_gel(session, turn);
    case ItemId::NONE:
    case ItemId::UNKNOWN:
        break;
    }
    return {};
}

std::optional<FreestyleSession::Activation> ArsenalAi::choose_activation(
    const ArsenalSession& session, const ItemTurn& turn, AiDifficulty difficulty, Random& random)
{
    // The random player passes up about half of its chances and otherwise weighs items like the
    // rest. For the other difficulties no number is drawn.
    if (session.items_used_this_turn >= session.config.item_uses_per_turn
        || (difficulty == AiDifficulty::RANDOM && random.unit() < 0.5))
        return {};
    std::optional<FreestyleSession::Activation> best;
    double best_value = 0;
    for (int slot = 0; slot < session.inventory.slot_count(); slot++) {
        // The check answers with a text; an empty one means that the slot may be used.
        if (!session.check_activation(turn, slot).empty())
            continue;
        const Proposed proposal = _propose(session, turn, session.inventory.item_at(turn.seat, slot));
        // The first proposal is taken whatever its value; later ones have to be strictly better,
        // so the earlier slot wins a tie.
        if (proposal && (!best || proposal->value > best_value)) {
            best = {slot, proposal->target, proposal->second_target};
            best_value = proposal->value;
        }
    }
    return best;
}

bool ArsenalAi::choose_portal_traverse(
    const ArsenalSession& session, const Pawn& pawn, const PawnList& pawns, const MatchRules& rules)
{
    const int cell = RuleEngine::get_ring_index(pawn);
    const BoardObjects::Device* portals = session.objects.device_at(cell);
    if (!portals || portals->kind != ItemId::PORTAILS)
        return false;
    const int destination = portals->other_end(cell);
    const int progress = ArsenalSession::progress_on_ring(pawn.player, destination);
    const int gain = progress - pawn.progress;
    // Only forward, within the limit, and onto a cell without any pawn, be it his own or
    // another's.
    if (gain <= 0 || gain > session.config.portal_max_progress_jump
        || !RuleEngine::get_pawns_on_ring_index(destination, pawns).empty())
        return false;
    const auto risk_at = [&](int at_progress) {
        const MoveResult stand{.new_progress = at_progress, .new_state = PawnState::RING};
        return AiStrategy::capture_risk_after(pawn.id, pawn.player, pawns, stand, rules);
    };
    // Compares standing at the far end with staying here, both judged on the same board.
    const double more_risk = risk_at(progress) - risk_at(pawn.progress);
    // Any gain is good enough if the danger does not grow. A gain of 8 or more may cost up to one
    // extra face of a die: a risk higher by 0.15 is accepted for 8 cells but not for 7.
    return more_risk <= 0.0001 || (gain >= PORTAL_SAFE_GAIN && more_risk <= ONE_DIE_VALUE);
}

// Only the order matters, not the distance between values. What is no real item has 0 and is the
// first to go.
static double _keep_value(ItemId item)
{
    switch (item) {
    case ItemId::REVERSER:
        return 3;
    case ItemId::TURBO:
        return 2.5;
    case ItemId::GEL:
        return 2.3;
    case ItemId::MINE:
        return 2;
    case ItemId::GLACE:
        return 1.9;
    case ItemId::PORTAILS:
        return 1.7;
    case ItemId::RESSORT:
        return 1.5;
    case ItemId::TREMPLIN:
        return 1.3;
    case ItemId::SHIELD:
        return 1;
    case ItemId::NONE:
    case ItemId::UNKNOWN:
        break;
    }
    return 0;
}

int ArsenalAi::choose_replacement(const ArsenalSession& session, int seat, ItemId item)
{
    // A second piece of an item already in the bag is not wanted; -1 means that nothing is
    // replaced.
    if (session.inventory.find(seat, item) >= 0)
        return -1;
    const auto bag = session.inventory.items_of(seat);
    // The bag must not be empty here, as its least item is read without a check. Among equals the
    // first slot is taken.
    const ItemId* least = std::ranges::min_element(bag, {}, _keep_value);
    // TURBO, at 2.5, offered to a bag of MINE and SHIELD takes the slot of SHIELD, at 1. TREMPLIN,
    // at 1.3, is refused by a bag of MINE and GLACE, whose least is 1.9.
    return _keep_value(item) > _keep_value(*least) ? int(least - bag.begin()) : -1;
}
