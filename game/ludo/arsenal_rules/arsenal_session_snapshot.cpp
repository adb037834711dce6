/*
 * Converts the session to JSON and back, and hides from a viewer what other seats keep secret.
 * `snapshot` does so for the state and `seen_by` for events, while `restore` replaces the
 * session's state with that of a snapshot. A snapshot made for a single seat therefore restores
 * only that seat's mines.
 */
#include "game/ludo/arsenal_rules/arsenal_events.h"
#include "game/ludo/arsenal_rules/arsenal_session.h"
#include "game/ludo/rules/as_json.h"

// What each seat may know of the match. The mines of other seats are secret, and so is the item that another seat has
// found in a box until it takes the item.

using namespace arsenal_event;

Json ArsenalSession::snapshot(int viewer_seat) const
{
    Json all = {{"variant", FreestyleVariant::ARSENAL}, {"turn_serial", turn_serial}, {"current_seat", current_seat},
        {"items_used_this_turn", items_used_this_turn}, {"inventory", inventory.to_dict()},
        {"objects", objects.to_dict(viewer_seat)}, {"effects", pawn_effects.to_dict()},
        {"seats", as_json(_active_seats)}};
    // For other viewers the key is left out entirely, whereas an empty object means that no choice
    // is open.
    if (!_pending_choice)
        all["pending_choice"] = Json::object();
    else if (viewer_seat == ALL_SEATS || viewer_seat == _pending_choice->seat)
        all["pending_choice"] = {{"seat", _pending_choice->seat}, {"item_id", _pending_choice->item_id},
            {"ring_index", _pending_choice->ring_index}};
    all["pending_portal"] = Json::object();
    if (_portal_pawn_id >= 0)
        all["pending_portal"] = {{"type", "portal"}, {"pawn_id", _portal_pawn_id}};
    return all;
}

void ArsenalSession::restore(const Json& snapshot)
{
    const int serial = int32_in(snapshot, "turn_serial");
    const int seat = int32_in(snapshot, "current_seat", -1);
    // The snapshot doesn't contain this cell, so it is kept only if the snapshot is from the same
    // turn. The comparison has to come before the two fields are overwritten.
    if (serial != turn_serial || seat != current_seat)
        fresh_mine_cell = -1;
    turn_serial = serial;
    current_seat = seat;
    items_used_this_turn = int32_in(snapshot, "items_used_this_turn");
    inventory.load_dict(dictionary_in(snapshot, "inventory"));
    objects.load_dict(dictionary_in(snapshot, "objects"));
    pawn_effects.load_dict(dictionary_in(snapshot, "effects"));
    _active_seats.clear();
    for (const int active : ints_in(snapshot, "seats"))
        if (BoardConfig::is_seat(active))
            _active_seats.add(active);
    const Json& choice = dictionary_in(snapshot, "pending_choice");
    _pending_choice.reset();
    // The seat's key decides whether there is a choice, as an empty object stands for none.
    if (choice.contains("seat"))
        _pending_choice =
            Choice{int32_in(choice, "seat", -1), text_in(choice, "item_id"), int32_in(choice, "ring_index", -1)};
    _portal_pawn_id = int32_in(dictionary_in(snapshot, "pending_portal"), "pawn_id", -1);
}

Json ArsenalSession::seen_by(int viewer_seat, Json events) const
{
    if (viewer_seat == ALL_SEATS)
        return events;
    for (Json& event : events) {
        const std::string type = text_in(event, "type");
        // The seat concerned gets the event unchanged. For others the event stays in the list and
        // only loses its secret fields: if seat 2 places a mine, seat 0 learns of it, but not
        // where. `owner` takes precedence over `seat` when an event has both.
        if (viewer_seat == int32_in(event, event.contains("owner") ? "owner" : "seat", -1))
            continue;
        if (type == MINE_PLACED || type == MINE_EXPIRED)
            event.erase("ring_index");
        else if (type == MINE_MOVED) {
            event.erase("from");
            event.erase("to");
        } else if (type == ITEM_ACTIVATED && text_in(event, "item_id") == name_of(ItemId::MINE))
            event.erase("target");
        else if (type == ITEM_CHOICE_REQUIRED || (type == ITEM_CHOICE_RESOLVED && text_in(event, "action") == "refuse"))
            event.erase("item_id");
    }
    return events;
}
