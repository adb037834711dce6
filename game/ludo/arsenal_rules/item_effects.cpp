/*
 * Decides when each item can be used, on what, and what it does. `ItemEffectRegistry::find` gives
 * the effect for an item; its `check` returns a reason against the use or an empty text, `targets`
 * lists the choices, and `apply` tests the chosen target, changes the session or the dice, and
 * returns events. The effects hold no state of their own, so all they know comes from the session,
 * the turn and the use. Items for pawns share one `apply` and differ in `eligible_pawns` and
 * `use_on`.
 */
#include "game/ludo/arsenal_rules/item_effects.h"
#include "game/ludo/arsenal_rules/arsenal_events.h"
#include "game/ludo/rules/as_json.h"
#include <map>

using namespace arsenal_event;
using B = BoardConfig;

static bool _has(CellSet cells, int cell)
{
    // The range is tested before the shift, because shifting by a negative or too large number is
    // undefined. Targets from outside can thus be passed in directly.
    return cell >= 0 && cell < B::RING_SIZE && (cells >> cell & 1);
}

static CellSet _protected_cells(const MatchRules& rules)
{
    CellSet cells = 0;
    // The cast makes the shift happen in the width of the set. A plain bool would be shifted as an
    // int.
    for (int cell = 0; cell < B::RING_SIZE; cell++)
        cells |= CellSet(RuleEngine::is_protected_ring_index(cell, rules)) << cell;
    return cells;
}

// Mine

CellSet MineEffect::valid_cells(const ArsenalSession& session, const ItemTurn& turn)
{
    // Mines of other seats don't block a cell, because the refusal would reveal them.
    const BoardObjects& objects = session.objects;
    return ALL_CELLS & ~cells_with_pawns(turn.pawns) & ~objects.mine_cells_of(turn.seat) & ~objects.box_cells()
        & ~objects.device_cells() & ~_protected_cells(turn.rules);
}

CellSet MineEffect::reachable_cells(int seat, const PawnList& pawns, CellSet cells)
{
    CellSet reached = 0;
    // Collects the cells up to REACH steps ahead of each opposing pawn on the ring, without regard
    // to barriers. Cells from the home entry on don't count: a pawn two steps before it
    // contributes only one cell.
    for (const Pawn& pawn : pawns)
        if (pawn.state == PawnState::RING && pawn.player != seat)
            for (int steps = 1; steps <= REACH && pawn.progress + steps < B::HOME_ENTRY_PROGRESS; steps++)
                reached |= set_of(B::ring_index_of(pawn.player, pawn.progress + steps));
    return reached & cells;
}

std::string_view MineEffect::check(const ArsenalSession& session, const ItemTurn& turn) const
{
    // The limit is tested only here and not in `apply`, so callers have to run `check` first.
    if (session.objects.count_mines_of(turn.seat) >= session.config.max_active_mines_per_player)
        return "mine_already_active";
    return valid_cells(session, turn) ? "" : "no_valid_target";
}

std::vector<int> MineEffect::targets(const ArsenalSession& session, const ItemTurn& turn) const
{
    return list_of(valid_cells(session, turn));
}

ItemResult MineEffect::apply(ArsenalSession& session, const ItemTurn& turn, const ItemUse& use) const
{
    if (!_has(valid_cells(session, turn), use.target))
        return {.reason = "invalid_cell"};
    // The lifetime is configured in cycles, but mines count turns, hence the multiplication.
    session.objects.add_mine(turn.seat, use.target, session.config.mine_lifetime_cycles * session.cycle_length());
    session.fresh_mine_cell = use.target;
    return {
        .ok = true, .events = Json::array({{{"type", MINE_PLACED}, {"seat", turn.seat}, {"ring_index", use.target}}})};
}

// Turbo

std::string_view TurboEffect::check(const ArsenalSession&, const ItemTurn& turn) const
{
    if (turn.dice_pool.empty())
        return "turbo_needs_dice";
    return std::ranges::any_of(turn.dice_pool, &Die::boosted) ? "turbo_already_active" : "";
}

ItemResult TurboEffect::apply(ArsenalSession&, const ItemTurn& turn, const ItemUse& use) const
{
    // Has to be saved before the loop, which overwrites the dice in place.
    const Json before = as_json(use.dice_pool.values());
    // With a factor of 2, dice of 3 and 5 become 6 and 10. They keep their ids, and the `true`
    // marks them as boosted, which makes `check` refuse a second turbo.
    for (Die& die : use.dice_pool)
        die = {die.id, die.value * use.item.factor, true};
    return {.ok = true,
        .events = Json::array({{{"type", DICE_BOOSTED}, {"seat", turn.seat}, {"before", before},
            {"after", as_json(use.dice_pool.values())}}})};
}

// On a pawn

std::string_view PawnItemEffect::check(const ArsenalSession& session, const ItemTurn& turn) const
{
    return eligible_pawns(session, turn).empty() ? "no_valid_target" : "";
}

std::vector<int> PawnItemEffect::targets(const ArsenalSession& session, const ItemTurn& turn) const
{
    const Ids pawns = eligible_pawns(session, turn);
    return {pawns.begin(), pawns.end()};
}

ItemResult PawnItemEffect::apply(ArsenalSession& session, const ItemTurn& turn, const ItemUse& use) const
{
    // This test also guarantees that `find` below returns a pawn, since the ids come from the same
    // list.
    if (!eligible_pawns(session, turn).contains(use.target))
        return {.reason = "invalid_pawn"};
    return {.ok = true, .events = Json::array({use_on(*turn.pawns.find(use.target), session, turn)})};
}

template <class Test> static Ids _pawns_that(const ItemTurn& turn, Test test)
{
    Ids ids;
    for (const Pawn& pawn : turn.pawns)
        if (test(pawn))
            ids.add(pawn.id);
    return ids;
}

static bool _is_own_on_ring(const Pawn& pawn, const ItemTurn& turn)
{
    return pawn.player == turn.seat && pawn.state == PawnState::RING;
}

Ids ReverserEffect::eligible_pawns(const ArsenalSession& session, const ItemTurn& turn) const
{
    return _pawns_that(turn, [&](const Pawn& pawn) {
        // A pawn at progress 0 is left out, because it has no room to go back.
        return _is_own_on_ring(pawn, turn) && pawn.progress >= 1 && !turn.locked_pawn_ids.contains(pawn.id)
            && !session.pawn_effects.is_reversed(pawn.id);
    });
}

Json ReverserEffect::use_on(const Pawn& pawn, ArsenalSession& session, const ItemTurn& turn) const
{
    session.pawn_effects.add_reverse(pawn.id, turn.seat, session.turn_serial);
    return {{"type", REVERSE_APPLIED}, {"seat", turn.seat}, {"pawn_id", pawn.id}};
}

ReverserEffect::Plans ReverserEffect::plans(const Pawn& pawn, const ArsenalSession& session, const ItemTurn& turn)
{
    // The reverse is added to a copy, and the copied rules point to it, so the planner sees a
    // reversed pawn while the session stays unchanged. Both copies have to live until the last
    // plan is made.
    PawnEffects effects = session.pawn_effects;
    effects.add_reverse(pawn.id, turn.seat, session.turn_serial);
    MatchRules rules = turn.rules;
    rules.move_modifiers = &effects;
    const SeatTurn reversed(turn.seat, turn.pawns, turn.locked_pawn_ids, false, rules);
    Plans plans;
    for (const Die& die : turn.dice_pool)
        plans.add(PawnMovePlanner::plan_die_choice(reversed, pawn, die, turn.dice_pool));
    return plans;
}

Json ReverserEffect::preview_landings(const Pawn& pawn, const ArsenalSession& session, const ItemTurn& turn)
{
    if (pawn.state != PawnState::RING)
        return Json::array();
    std::map<int, Json> landings; // by distance
    // There is one plan per die in the order of the pool, so the index below fits both lists.
    const Plans all = plans(pawn, session, turn);
    for (int i = 0; i < all.size(); i++) {
        const MoveResult& move = all[i].preview;
        const bool lands = move.legal && move.new_state == PawnState::RING;
        // A legal landing is listed by the distance covered: from progress 12 to 9 it is 3. Other
        // dice are listed by their value.
        const int value = lands ? pawn.progress - move.new_progress : turn.dice_pool[i].value;
        // A landing replaces an entry for the same number, but a die that doesn't land never does.
        // Two dice of 3 thus give one entry, and it is legal if either of them lands.
        if (lands || !landings.contains(value))
            landings[value] = {{"value", value},
                {"ring_index", lands ? B::ring_index_of(pawn.player, move.new_progress) : -1},
                {"capture", move.capture}, {"legal", lands}};
    }
    Json list = Json::array();
    for (auto& [value, landing] : landings)
        list.push_back(std::move(landing));
    return list;
}

Ids ShieldEffect::eligible_pawns(const ArsenalSession& session, const ItemTurn& turn) const
{
    // Unlike the reverser, a shield can also go to a pawn in the MAISON state.
    return _pawns_that(turn, [&](const Pawn& pawn) {
        return pawn.player == turn.seat && (pawn.state == PawnState::RING || pawn.state == PawnState::MAISON)
            && !session.pawn_effects.has_shield(pawn.id);
    });
}

Json ShieldEffect::use_on(const Pawn& pawn, ArsenalSession& session, const ItemTurn& turn) const
{
    session.pawn_effects.add_shield(pawn.id, turn.seat, session.turn_serial);
    return {{"type", SHIELD_APPLIED}, {"seat", turn.seat}, {"pawn_id", pawn.id}};
}

Ids FreezeAttackEffect::attackers(const ItemTurn& turn)
{
    return _pawns_that(turn, [&](const Pawn& pawn) { return _is_own_on_ring(pawn, turn); });
}

std::string_view FreezeAttackEffect::check(const ArsenalSession& session, const ItemTurn& turn) const
{
    // Tested first to give a more exact reason, since without attackers there would be no eligible
    // pawns either.
    return attackers(turn).empty() ? "no_attacker_on_ring" : PawnItemEffect::check(session, turn);
}

Ids FreezeAttackEffect::eligible_pawns(const ArsenalSession& session, const ItemTurn& turn) const
{
    const Ids own = attackers(turn);
    // One attacker within range is enough, and the distance counts in both directions around the
    // ring. Shielded pawns remain eligible, so the player finds out about the shield only through
    // the event.
    const auto is_near = [&](int cell) {
        return std::ranges::any_of(own, [&](int id) {
            const int from = RuleEngine::get_ring_index(*turn.pawns.find(id));
            return DeviceEffect::ring_gap(from, cell) <= session.config.attack_range;
        });
    };
    return _pawns_that(turn, [&](const Pawn& pawn) {
        return pawn.player != turn.seat && pawn.state == PawnState::RING && !session.pawn_effects.is_frozen(pawn.id)
            && is_near(RuleEngine::get_ring_index(pawn));
    });
}

Json FreezeAttackEffect::use_on(const Pawn& pawn, ArsenalSession& session, const ItemTurn& turn) const
{
    // The use succeeds even if a shield absorbs it; only the event differs, and the pawn isn't
    // frozen.
    const bool is_absorbed = session.pawn_effects.absorb(pawn.id);
    if (!is_absorbed)
        session.pawn_effects.freeze(pawn.id, pawn.player, turn.seat);
    return {{"type", is_absorbed ? SHIELD_ABSORBED : PAWN_FROZEN}, {"pawn_id", pawn.id}, {"player", pawn.player},
        {"source", name_of(ItemId::GEL)}};
}

// Devices

/// Returns the start cells and the two cells before each. All other cells are on the ring for every seat, so that a
/// portal never takes a pawn off it.
static constexpr CellSet _cells_without_devices()
{
    CellSet cells = 0;
    // Adding RING_SIZE before the modulo keeps the result from being negative. For a start at 0,
    // two cells back is RING_SIZE - 2.
    for (const int start : B::get_player_offsets())
        for (int back = 0; back <= 2; back++)
            cells |= set_of((start - back + B::RING_SIZE) % B::RING_SIZE);
    return cells;
}

CellSet DeviceEffect::valid_cells(const ArsenalSession& session, const ItemTurn& turn)
{
    return MineEffect::valid_cells(session, turn) & ~_cells_without_devices();
}

int DeviceEffect::ring_gap(int a, int b)
{
    // If the ring had 40 cells, going from 38 to 3 would be 5 ahead and 35 the other way, so the
    // gap would be 5. Both arguments must be ring indices.
    const int ahead = (b - a + B::RING_SIZE) % B::RING_SIZE;
    return std::min(ahead, B::RING_SIZE - ahead);
}

CellSet DeviceEffect::portal_partner_cells(const ArsenalSession& session, const ItemTurn& turn, int first_cell)
{
    const CellSet cells = valid_cells(session, turn);
    CellSet partners = 0;
    // Uses the same conditions as `apply`, so the cells offered are those it accepts as the second
    // end. The set is empty if the first cell is invalid.
    if (_has(cells, first_cell))
        for (const int cell : list_of(cells))
            if (cell != first_cell && ring_gap(first_cell, cell) <= session.config.portal_max_gap)
                partners |= set_of(cell);
    return partners;
}

std::string_view DeviceEffect::check(const ArsenalSession& session, const ItemTurn& turn) const
{
    if (session.objects.count_devices_of(turn.seat) >= session.config.max_visible_devices_per_player)
        return "device_limit";
    return valid_cells(session, turn) ? "" : "no_valid_target";
}

std::vector<int> DeviceEffect::targets(const ArsenalSession& session, const ItemTurn& turn) const
{
    return list_of(valid_cells(session, turn));
}

ItemResult DeviceEffect::apply(ArsenalSession& session, const ItemTurn& turn, const ItemUse& use) const
{
    // Computed once, before anything is placed, so that both ends of a portal are tested against
    // the same board.
    const CellSet free_cells = valid_cells(session, turn);
    if (!_has(free_cells, use.target))
        return {.reason = "invalid_cell"};
    Few<int, 2> cells{use.target};
    if (use.item.id == ItemId::PORTAILS) {
        if (use.second_target == use.target || !_has(free_cells, use.second_target))
            return {.reason = "invalid_cell"};
        if (ring_gap(use.target, use.second_target) > session.config.portal_max_gap)
            return {.reason = "portal_gap_too_large"};
        cells.add(use.second_target);
    }
    // Both ends form a single device, so a pair of portals counts once towards the limit per seat
    // and expires as a whole.
    session.objects.add_device(
        use.item.id, turn.seat, cells, session.config.device_lifetime_cycles * session.cycle_length());
    return {.ok = true,
        .events = Json::array({{{"type", DEVICE_PLACED}, {"seat", turn.seat}, {"kind", name_of(use.item.id)},
            {"cells", as_json(cells)}}})};
}

// All effects

const ItemEffect* ItemEffectRegistry::find(ItemId item)
{
    // One shared object per effect is enough, as the use is passed in with each call. The pointers
    // stay valid while the program runs.
    static const MineEffect MINE;
    static const TurboEffect TURBO;
    static const ReverserEffect REVERSER;
    static const ShieldEffect SHIELD;
    static const FreezeAttackEffect GEL;
    static const DeviceEffect DEVICE;
    switch (item) {
    case ItemId::MINE:
        return &MINE;
    case ItemId::TURBO:
        return &TURBO;
    case ItemId::REVERSER:
        return &REVERSER;
    case ItemId::SHIELD:
        return &SHIELD;
    case ItemId::GEL:
        return &GEL;
    // These four are placed in the same way. `apply` tells them apart by the item's id, and their
    // behaviour differs only when a pawn lands.
    case ItemId::RESSORT:
    case ItemId::TREMPLIN:
    case ItemId::PORTAILS:
    case ItemId::GLACE:
        return &DEVICE;
    // There is no effect for these, so callers have to expect null.
    case ItemId::NONE:
    case ItemId::UNKNOWN:
        break;
    }
    return nullptr;
}
