/*
 * Runs a match turn by turn and decides when items may be used. start() resets the session and
 * deals the first items, and begin_turn() must name the current seat before that seat can use one.
 * activate() passes through check_activation(), lets the effect from ItemEffectRegistry act on the
 * session, and only then charges the item. Queries such as rescue_slots() rely on the same check,
 * so they agree with what activate() accepts. A refusal is a reason string, and an empty string
 * means yes.
 */
#include "game/ludo/arsenal_rules/arsenal_session.h"
#include "game/ludo/arsenal_rules/arsenal_ai.h"
#include "game/ludo/arsenal_rules/arsenal_events.h"
#include "game/ludo/arsenal_rules/item_effects.h"

using namespace arsenal_event;
using B = BoardConfig;

std::unique_ptr<FreestyleSession> ArsenalSessions::create_session(std::string_view variant)
{
    return variant == FreestyleVariant::ARSENAL ? std::make_unique<ArsenalSession>() : nullptr;
}

// `config` is declared before `inventory` and so is initialized first. The bag size must come from
// `config`, since `settings` has been moved from by then.
ArsenalSession::ArsenalSession(ArsenalConfig settings) : config(std::move(settings)), inventory(config.slot_count) { }

int ArsenalSession::progress_on_ring(int seat, int ring_index)
{
    // Adding RING_SIZE keeps the left side of % from going negative. On a ring of 52 cells, a seat
    // with offset 13 reaches cell 10 after (10 - 13 + 52) % 52 = 49 steps.
    return (ring_index - B::get_player_offset(seat) + B::RING_SIZE) % B::RING_SIZE;
}

// The match

Json ArsenalSession::start(const Seats& seats, int seed)
{
    ArsenalSession fresh(config);
    // Carried over because the assignment below replaces the whole session, and the starting items
    // already draw on these numbers.
    fresh.forced_units = forced_units;
    *this = fresh;
    if (seed < 0)
        rng = Random::from_entropy();
    else
        rng.set_seed(std::uint64_t(seed));
    objects.setup_boxes(config.box_ring_indices);
    _active_seats = seats;
    Json events = Json::array();
    // Draws follow the order of the seats, so the same seed with another order deals other hands.
    // With 1 slot and 3 starting items, a seat still makes three draws but keeps only the first
    // item.
    for (const int seat : seats)
        for (int i = 0; i < config.starting_items; i++)
            _grant(seat, _draw(), "start", events);
    return events;
}

Json ArsenalSession::seat_finished(int seat)
{
    pawn_effects.clear_seat(seat);
    // Shortens cycle_length() by one turn from now on.
    _active_seats.remove(seat);
    return objects.remove_all_of(seat);
}

Json ArsenalSession::begin_turn(int seat)
{
    turn_serial++;
    current_seat = seat;
    items_used_this_turn = 0;
    // A mine can be moved only in the turn that placed it, and a portal offer left unanswered
    // lapses here.
    fresh_mine_cell = _portal_pawn_id = -1;
    return objects.tick();
}

Json ArsenalSession::end_turn(int seat)
{
    return pawn_effects.on_turn_end(seat, turn_serial);
}

void ArsenalSession::configure(const Json& overrides)
{
    config.apply(overrides);
    // The number of slots may have changed, so the bags are built anew and lose their items. The
    // new boxes reach the ring when start() sets them up.
    inventory = ItemInventory(config.slot_count);
}

ItemId ArsenalSession::_draw()
{
    if (forced_units.empty())
        return ItemCatalog::shared().random_item_id(rng);
    // Forced numbers are used up from the front and leave `rng` untouched: with {0.2, 0.9}, this
    // draw takes 0.2 and the next one 0.9.
    const double unit = forced_units[0];
    forced_units.remove_at(0);
    return ItemCatalog::shared().item_id_for_unit(unit);
}

/// Adds the item to the seat's bag, unless the bag is full.
void ArsenalSession::_grant(int seat, ItemId item, const char* source, Json& events)
{
    if (item == ItemId::NONE)
        return;
    if (const int slot = inventory.add(seat, item); slot >= 0)
        events.push_back(
            {{"type", ITEM_GRANTED}, {"seat", seat}, {"item_id", name_of(item)}, {"slot", slot}, {"source", source}});
}

// Items

std::string ArsenalSession::check_activation(const ItemTurn& turn, int slot) const
{
    if (turn.seat != current_seat)
        return "not_your_turn";
    if (_is_asking())
        return "choice_pending";
    // With item_uses_per_turn at 0, this refuses the first use already, which turns items off.
    if (items_used_this_turn >= config.item_uses_per_turn)
        return "item_already_used";
    const ItemId id = inventory.item_at(turn.seat, slot);
    if (id == ItemId::NONE)
        return "empty_slot";
    const ItemDefinition* item = ItemCatalog::shared().get_def(id);
    if (!item)
        return "unknown_item";
    if (item->use_window == ItemDefinition::UseWindow::AFTER_ROLL && turn.phase != PHASE_SELECTION)
        return "wrong_phase";
    // The effect has the last word, after the general rules. An item in the catalog must also have
    // an effect in the registry, because the result of find() is used directly here and in
    // activate().
    return std::string(ItemEffectRegistry::find(id)->check(*this, turn));
}

template <class Test> static std::vector<int> _slots_that(const ItemInventory& inventory, Test test)
{
    std::vector<int> slots;
    for (int slot = 0; slot < inventory.slot_count(); slot++)
        if (test(slot))
            slots.push_back(slot);
    return slots;
}

bool ArsenalSession::has_usable_item(const ItemTurn& turn) const
{
    return !_slots_that(inventory, [&](int slot) { return check_activation(turn, slot).empty(); }).empty();
}

/// True if a die can move a pawn after the item was used on the target.
static bool _frees_a_pawn(ArsenalSession trial, const ItemTurn& turn, int slot, int target)
{
    // `trial` and `dice` are copies, so the item is tried without touching the match. The rules
    // must point to the effects of the copy, or they would not see what the item changed.
    DicePool dice = turn.dice_pool;
    MatchRules rules = turn.rules;
    rules.move_modifiers = trial.get_move_modifiers();
    // The order matters: activate() alters `dice` and the effects of `trial` first, and the search
    // for a legal move then uses both.
    return trial.activate(turn, slot, target, -1, dice).ok
        && RuleEngine::has_any_legal_move(turn.seat, turn.pawns, dice.values(), turn.locked_pawn_ids, false, rules);
}

std::vector<int> ArsenalSession::rescue_slots(const ItemTurn& turn) const
{
    return _slots_that(inventory, [&](int slot) {
        const ItemDefinition* item = ItemCatalog::shared().get_def(inventory.item_at(turn.seat, slot));
        if (!item || item->category != ItemDefinition::Category::MOBILITY || !check_activation(turn, slot).empty())
            return false;
        std::vector<int> targets = targets_for(turn, slot);
        // An item without a target still needs one trial, so -1 stands for "no target". Otherwise,
        // an empty list of targets means that the slot cannot help.
        if (item->target_kind == ItemDefinition::TargetKind::NONE)
            targets = {-1};
        return std::ranges::any_of(targets, [&](int target) { return _frees_a_pawn(*this, turn, slot, target); });
    });
}

std::vector<int> ArsenalSession::targets_for(const ItemTurn& turn, int slot) const
{
    const ItemEffect* effect = ItemEffectRegistry::find(inventory.item_at(turn.seat, slot));
    return effect ? effect->targets(*this, turn) : std::vector<int>();
}

std::vector<int> ArsenalSession::hot_cells(const ItemTurn& turn, int slot) const
{
    if (inventory.item_at(turn.seat, slot) != ItemId::MINE)
        return {};
    return list_of(MineEffect::reachable_cells(turn.seat, turn.pawns, MineEffect::valid_cells(*this, turn)));
}

std::vector<int> ArsenalSession::portal_partner_cells(const ItemTurn& turn, int slot, int first_cell) const
{
    if (inventory.item_at(turn.seat, slot) != ItemId::PORTAILS)
        return {};
    return list_of(DeviceEffect::portal_partner_cells(*this, turn, first_cell));
}

Json ArsenalSession::preview(const ItemTurn& turn, int slot, int target) const
{
    const ItemDefinition* item = ItemCatalog::shared().get_def(inventory.item_at(turn.seat, slot));
    const Pawn* pawn = turn.pawns.find(target);
    if (item && item->id == ItemId::REVERSER && pawn)
        return {{"landings", ReverserEffect::preview_landings(*pawn, *this, turn)}};
    // A reverser whose target is not a pawn also ends here, with an empty object.
    if (!item || item->id != ItemId::TURBO)
        return Json::object();
    Json before = Json::array(), after = Json::array();
    for (const Die& die : turn.dice_pool) {
        before.push_back(die.value);
        // With a factor of 2, dice of 3 and 5 are shown as 6 and 10. The pool itself stays
        // unchanged.
        after.push_back(die.value * item->factor);
    }
    return {{"before", before}, {"after", after}};
}

ItemResult ArsenalSession::activate(const ItemTurn& turn, int slot, int target, int second_target, DicePool& dice_pool)
{
    if (const std::string reason = check_activation(turn, slot); !reason.empty())
        return {.reason = reason};
    const ItemId id = inventory.item_at(turn.seat, slot);
    const ItemUse use{*ItemCatalog::shared().get_def(id), target, second_target, dice_pool};
    ItemResult result = ItemEffectRegistry::find(id)->apply(*this, turn, use);
    // A failed effect costs nothing: the item stays in its slot and the use is not counted.
    if (!result.ok)
        return result;
    inventory.remove(turn.seat, slot);
    items_used_this_turn++;
    // Put in front, because the effect has already filled the list and its events must follow the
    // activation.
    result.events.insert(result.events.begin(),
        Json{{"type", ITEM_ACTIVATED}, {"seat", turn.seat}, {"item_id", name_of(id)}, {"slot", slot},
            {"target", target}});
    return result;
}

// The mine of this turn

std::string ArsenalSession::check_mine_move(const ItemTurn& turn) const
{
    if (turn.seat != current_seat)
        return "not_your_turn";
    if (turn.phase.empty())
        return "wrong_phase";
    if (_is_asking())
        return "choice_pending";
    // Fails if the seat placed no mine this turn, or if that mine is no longer on its cell.
    return objects.mine_of(turn.seat, fresh_mine_cell) ? "" : "no_fresh_mine";
}

std::vector<int> ArsenalSession::mine_move_targets(const ItemTurn& turn) const
{
    const bool can_move = fresh_mine_cell >= 0 && turn.seat == current_seat;
    return can_move ? list_of(MineEffect::valid_cells(*this, turn)) : std::vector<int>();
}

ItemResult ArsenalSession::move_mine(const ItemTurn& turn, int target)
{
    if (const std::string reason = check_mine_move(turn); !reason.empty())
        return {.reason = reason};
    const std::vector<int> cells = mine_move_targets(turn);
    if (std::ranges::find(cells, target) == cells.end())
        return {.reason = "invalid_cell"};
    // Stores the new cell and returns the old one, so the mine can be moved again this turn.
    // Moving it from 8 to 11 leaves fresh_mine_cell at 11. It does not count as an item use.
    const int from = std::exchange(fresh_mine_cell, target);
    objects.move_mine(turn.seat, from, target);
    return {.ok = true,
        .events = Json::array({{{"type", MINE_MOVED}, {"seat", turn.seat}, {"from", from}, {"to", target}}})};
}

// Computer players

std::optional<FreestyleSession::Activation> ArsenalSession::choose_activation(
    const ItemTurn& turn, AiDifficulty difficulty, Random& random) const
{
    // The AI sees this session as const, so it cannot advance `rng` through it and change the next
    // items.
    return ArsenalAi::choose_activation(*this, turn, difficulty, random);
}

bool ArsenalSession::choose_portal_traverse(const Pawn& pawn, const PawnList& pawns, const MatchRules& rules) const
{
    return ArsenalAi::choose_portal_traverse(*this, pawn, pawns, rules);
}

int ArsenalSession::choose_replacement(int seat, const std::string& item_id) const
{
    return ArsenalAi::choose_replacement(*this, seat, item_named(item_id));
}
