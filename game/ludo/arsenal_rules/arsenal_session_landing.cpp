/*
 * Works out what follows from a finished pawn move: first a mine, then a device, then a box, each
 * adding its JSON events to one list. The steps share the session's board objects and pawn
 * effects, and a step that takes the pawn off the cell keeps the later ones from running. An open
 * portal, or an item drawn with a full inventory, needs an answer from the player, so it is kept
 * in the session as pending. `resolve_portal` and `resolve_choice` pick up that state later and
 * return the events of the answer.
 */
#include "game/ludo/arsenal_rules/arsenal_events.h"
#include "game/ludo/arsenal_rules/arsenal_session.h"

// What happens when a pawn lands. Only the cell where its move ends counts. A pawn that is pushed or jumps from there
// doesn't land a second time.

using namespace arsenal_event;
using B = BoardConfig;

/// The devices that only harm their owner's opponents. All others act on any seat's pawns.
static const Few<ItemId, 2> HOSTILE_DEVICES{ItemId::RESSORT, ItemId::GLACE};

Json ArsenalSession::on_pawn_landed(Pawn& pawn, PawnList& all_pawns, const MatchRules& rules)
{
    Json events = Json::array();
    const int cell = RuleEngine::get_ring_index(pawn);
    // Tested again before each step, because the step before it may have captured or pushed the
    // pawn. The test for a negative index is needed too: two positions off the ring could
    // otherwise compare as equal.
    const auto is_there = [&] { return cell >= 0 && RuleEngine::get_ring_index(pawn) == cell; };
    if (is_there())
        _trigger_mine(pawn, cell, rules, events);
    if (is_there())
        _trigger_device(pawn, cell, all_pawns, rules, events);
    if (is_there() && objects.available_box_at(cell))
        _open_box(pawn.player, cell, events);
    // Runs last, so that it sees the pawn captured by a mine as well as those captured by a push.
    add_events(events, pawn_effects.prune_captured(all_pawns));
    return events;
}

static Json _absorbed(const Pawn& pawn, ItemId source)
{
    return {{"type", SHIELD_ABSORBED}, {"pawn_id", pawn.id}, {"player", pawn.player}, {"source", name_of(source)}};
}

void ArsenalSession::_trigger_mine(Pawn& pawn, int ring_index, const MatchRules& rules, Json& events)
{
    // At most one mine goes off per landing, the first in the list that belongs to another seat.
    // Further mines on the cell stay for later pawns.
    const BoardObjects::Mine* mine = objects.mine_against(pawn.player, ring_index);
    if (!mine)
        return;
    // The owner is copied first, because `mine` points into the list that `remove_mine` rebuilds.
    // The mine is used up even if a shield absorbs it.
    const int owner = mine->owner;
    objects.remove_mine(owner, ring_index);
    const bool is_blocked = pawn_effects.absorb(pawn.id);
    if (is_blocked)
        events.push_back(_absorbed(pawn, ItemId::MINE));
    // Another insertion into `events` could invalidate this reference, so the fields below have to
    // be filled in before anything else is pushed.
    Json& explosion = events.emplace_back(Json{{"type", MINE_TRIGGERED}, {"owner", owner}, {"ring_index", ring_index},
        {"victim_pawn_id", pawn.id}, {"victim_player", pawn.player}, {"blocked", is_blocked}});
    if (is_blocked)
        return;
    // The old values must be read before the capture, which changes the pawn itself.
    explosion["old_state"] = int(pawn.state);
    explosion["old_progress"] = pawn.progress;
    RuleEngine::capture_pawn_by_effect(pawn, owner, rules);
    explosion["new_state"] = int(pawn.state);
    explosion["new_progress"] = pawn.progress;
    explosion["captor_id"] = pawn.captor_id;
}

void ArsenalSession::_trigger_device(Pawn& pawn, int ring_index, PawnList& pawns, const MatchRules& rules, Json& events)
{
    const BoardObjects::Device* found = objects.device_at(ring_index);
    if (!found)
        return;
    // A copy, because the removal below ends the life of the pointer while kind and owner are
    // still needed. Portals return before that removal, so an offer alone doesn't use them up.
    const BoardObjects::Device device = *found;
    const bool is_hostile = HOSTILE_DEVICES.contains(device.kind);
    if (device.kind == ItemId::PORTAILS)
        return _offer_portal(pawn, device, pawns, events);
    // A hostile device ignores its owner's pawns, and the others ignore reversed pawns. Either way
    // the device stays. For example, a RESSORT of seat 1 does nothing to a pawn of seat 1, but
    // pushes one of seat 2.
    if (is_hostile ? device.owner == pawn.player : pawn_effects.is_reversed(pawn.id))
        return;
    objects.remove_device(ring_index);
    // `absorb` is only reached for hostile devices, so a shield plays no part when a pawn lands on
    // a TREMPLIN.
    const bool is_blocked = is_hostile && pawn_effects.absorb(pawn.id);
    if (is_blocked)
        events.push_back(_absorbed(pawn, device.kind));
    events.push_back({{"type", DEVICE_TRIGGERED}, {"kind", name_of(device.kind)}, {"owner", device.owner},
        {"ring_index", ring_index}, {"pawn_id", pawn.id}, {"blocked", is_blocked}});
    if (is_blocked)
        return;
    if (device.kind == ItemId::RESSORT)
        _push(pawn, device.kind, -config.ressort_back, pawns, rules, events);
    else if (device.kind == ItemId::TREMPLIN)
        _push(pawn, device.kind, config.tremplin_forward, pawns, rules, events);
    else {
        pawn_effects.freeze(pawn.id, pawn.player, current_seat);
        events.push_back(
            {{"type", PAWN_FROZEN}, {"pawn_id", pawn.id}, {"player", pawn.player}, {"source", name_of(device.kind)}});
    }
}

/// Returns the progress of the pawn after a push by `steps`. Barriers stop it, including those of its own seat.
static int _pushed_to(const Pawn& pawn, int steps, const PawnList& pawns, const MatchRules& rules)
{
    // Goes cell by cell, since a barrier on the way stops the pawn just before it. A pawn at
    // progress 10 that is pushed by -3 towards a barrier at 8 ends at 9. From progress 1, the same
    // push ends at 0.
    const int direction = steps < 0 ? -1 : 1;
    int progress = pawn.progress;
    for (int i = 0; i < std::abs(steps); i++) {
        const int next = progress + direction;
        // The bounds come first, so that the barrier tests only get a progress that exists. Below
        // HOME_ENTRY_PROGRESS the cell is on the shared ring, and from there on in the seat's own
        // lane.
        const bool is_stopped = next < 0 || next > B::FINISH_PROGRESS
            || (next < B::HOME_ENTRY_PROGRESS
                    ? RuleEngine::is_barrier_at(B::ring_index_of(pawn.player, next), pawns, rules)
                    : RuleEngine::is_home_lane_barrier_at(pawn.player, next, pawns, rules));
        if (is_stopped)
            break;
        progress = next;
    }
    return progress;
}

void ArsenalSession::_push(Pawn& pawn, ItemId kind, int steps, PawnList& pawns, const MatchRules& rules, Json& events)
{
    // `_pushed_to` runs before the exchange, so it still sees the old progress. The state is
    // derived again afterwards, because a push forward can lead from the ring into the home lane.
    const int from = std::exchange(pawn.progress, _pushed_to(pawn, steps, pawns, rules));
    pawn.state = B::state_at(pawn.progress);
    // The event is sent even if the pawn couldn't move at all. It then has 0 steps and counts as
    // shortened.
    const int steps_made = std::abs(pawn.progress - from);
    events.push_back({{"type", FORCED_MOVE}, {"pawn_id", pawn.id}, {"player", pawn.player}, {"kind", name_of(kind)},
        {"from_progress", from}, {"to_progress", pawn.progress}, {"steps", steps_made},
        {"shortened", steps_made < std::abs(steps)}});

    const int cell = RuleEngine::get_ring_index(pawn);
    PawnList victims;
    for (const Pawn& other : RuleEngine::get_pawns_on_ring_index(cell, pawns))
        if (other.player != pawn.player)
            victims.add(other);
    if (cell < 0 || !RuleEngine::can_capture_at(cell, victims, rules))
        return;
    // The victims are copies. Each is looked up by its id, because the capture has to change the
    // pawn in `pawns`.
    for (const Pawn& copy : victims) {
        Pawn& victim = *pawns.find(copy.id);
        RuleEngine::capture_pawn_by_effect(victim, pawn.player, rules);
        events.push_back({{"type", FORCED_CAPTURE}, {"pawn_id", pawn.id}, {"victim_pawn_id", victim.id},
            {"victim_player", victim.player}, {"captor_id", victim.captor_id}});
    }
}

// Portals

/// Returns why the pawn can't go through the portal to that cell, or an empty text if it can.
std::string_view ArsenalSession::_portal_obstacle(const Pawn& pawn, int to_ring, const PawnList& pawns) const
{
    if (!RuleEngine::get_pawns_on_ring_index(to_ring, pawns).empty())
        return "destination_occupied";
    // The limit applies to progress, not to the distance around the ring. Two neighbouring cells
    // can be almost a lap apart for a seat whose start lies between them. Jumps back count like
    // jumps forward.
    const int jump = progress_on_ring(pawn.player, to_ring) - pawn.progress;
    return std::abs(jump) > config.portal_max_progress_jump ? "progress_jump" : "";
}

static Json _at_portal(const char* type, const Pawn& pawn, int to_ring)
{
    return {{"type", type}, {"pawn_id", pawn.id}, {"player", pawn.player},
        {"from_ring", RuleEngine::get_ring_index(pawn)}, {"to_ring", to_ring}};
}

void ArsenalSession::_offer_portal(
    const Pawn& pawn, const BoardObjects::Device& portals, const PawnList& pawns, Json& events)
{
    const int to_ring = portals.other_end(RuleEngine::get_ring_index(pawn));
    const std::string_view obstacle = _portal_obstacle(pawn, to_ring, pawns);
    events.push_back(_at_portal(obstacle.empty() ? PORTAL_OFFERED : PORTAL_BLOCKED, pawn, to_ring));
    if (obstacle.empty()) {
        events.back()["to_progress"] = progress_on_ring(pawn.player, to_ring);
        _portal_pawn_id = pawn.id;
    } else
        events.back()["reason"] = obstacle;
}

std::optional<FreestyleSession::Portal> ArsenalSession::pending_portal(const PawnList& pawns) const
{
    // Only the pawn's id is stored, and both ends are derived from its present cell. If the pawn
    // has left the portal or the portal has expired, nothing is pending any more.
    const Pawn* pawn = _portal_pawn_id >= 0 ? pawns.find(_portal_pawn_id) : nullptr;
    const int cell = pawn ? RuleEngine::get_ring_index(*pawn) : -1;
    const BoardObjects::Device* portals = objects.device_at(cell);
    if (!portals || portals->kind != ItemId::PORTAILS)
        return {};
    return Portal{pawn->id, cell, portals->other_end(cell)};
}

ItemResult ArsenalSession::resolve_portal(bool traverse, PawnList& pawns)
{
    // Has to be read before the id is cleared. The id is cleared whatever the answer, so an offer
    // can be answered only once.
    const auto portal = pending_portal(pawns);
    _portal_pawn_id = -1;
    if (!portal)
        return {.reason = "no_portal_pending"};
    Pawn& pawn = *pawns.find(portal->pawn_id);
    Json event;
    if (!traverse)
        event = {{"type", PORTAL_DECLINED}, {"pawn_id", pawn.id}, {"player", pawn.player},
            {"ring_index", portal->from_ring}};
    else if (const auto obstacle = _portal_obstacle(pawn, portal->to_ring, pawns); !obstacle.empty()) {
        // The obstacle is tested again, because the pawns may have moved since the offer. A
        // blocked portal still counts as resolved, and it stays on the board.
        event = _at_portal(PORTAL_BLOCKED, pawn, portal->to_ring);
        event["reason"] = obstacle;
    } else {
        // Built before the pawn moves, because `from_ring` is taken from its position. The owner
        // likewise has to be read before the device is removed, which takes away both ends.
        event = _at_portal(PORTAL_TRAVERSED, pawn, portal->to_ring);
        event["owner"] = objects.device_at(portal->from_ring)->owner;
        event["from_progress"] = pawn.progress;
        event["to_progress"] = pawn.progress = progress_on_ring(pawn.player, portal->to_ring);
        objects.remove_device(portal->from_ring);
    }
    return {.ok = true, .events = Json::array({event})};
}

// Boxes

void ArsenalSession::_open_box(int seat, int ring_index, Json& events)
{
    objects.take_box(ring_index, config.box_respawn_cycles * cycle_length());
    events.push_back({{"type", BOX_TAKEN}, {"ring_index", ring_index}, {"seat", seat}});
    // The box is already empty here, whatever becomes of the item. If the inventory is full and an
    // earlier choice is still open, the drawn item is lost without a further event.
    const ItemId item = _draw();
    if (!inventory.is_full(seat))
        _grant(seat, item, "box", events);
    else if (item != ItemId::NONE && !_pending_choice) {
        _pending_choice = Choice{seat, std::string(name_of(item)), ring_index};
        events.push_back(
            {{"type", ITEM_CHOICE_REQUIRED}, {"seat", seat}, {"item_id", name_of(item)}, {"ring_index", ring_index}});
    }
}

ItemResult ArsenalSession::resolve_choice(std::string_view action, int slot)
{
    // All checks come before the choice is taken out of the session, so a wrong action or slot
    // leaves it open for another try.
    if (!_pending_choice)
        return {.reason = "no_choice_pending"};
    const bool is_replaced = action == "replace";
    if (!is_replaced && action != "refuse")
        return {.reason = "invalid_action"};
    if (is_replaced && (slot < 0 || slot >= inventory.slot_count()))
        return {.reason = "invalid_slot"};
    const Choice choice = *std::exchange(_pending_choice, std::nullopt);
    // The choice holds the item's name, which is converted back here. A refusal leaves the
    // inventory as it is, ignores `slot` and reports -1 for it.
    const ItemId dropped =
        is_replaced ? inventory.replace(choice.seat, slot, item_named(choice.item_id)) : ItemId::NONE;
    ItemResult result{.ok = true,
        .events = Json::array({{{"type", ITEM_CHOICE_RESOLVED}, {"seat", choice.seat}, {"action", action},
            {"slot", is_replaced ? slot : -1}, {"item_id", choice.item_id}, {"dropped_item_id", name_of(dropped)}}})};
    if (is_replaced)
        result.events.push_back({{"type", ITEM_GRANTED}, {"seat", choice.seat}, {"item_id", choice.item_id},
            {"slot", slot}, {"source", "box"}});
    return result;
}
