/*
 * Keeps the player's choice for each slot in memory, in a JSON file and on the server. Changes go
 * through `_wear`, which stores, saves and announces them; `_send_changes` then uploads whatever
 * differs between `_equipped` and `_known_to_server`. Nothing is uploaded before the first
 * inventory has arrived from the server, and signing out returns to that state. In a match, the
 * local seat is answered from these choices and other seats from the data of the match start.
 */
#include "game/belongings/economy/player_customization_manager.h"
#include "engine/base/flow.h"
#include "engine/files/folder.h"
#include "engine/scene/tree.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/connections/online/calls/backend_transport.h"
#include "game/ludo/match/game_setup.h"
#include "game/ludo/match/match_server.h"
#include "game/shared/goods/worn.h"
#include <set>

static constexpr char SAVE_PATH[] = "player_customization.json";

static std::map<std::string, std::string, std::less<>> _places_in(const Json& object, std::string_view key)
{
    std::map<std::string, std::string, std::less<>> worn;
    // An entry survives only if it is "" (a choice to wear nothing) or an id that belongs to this
    // very slot. Other values, such as numbers or a skin stored under "yard", are dropped.
    for (const auto& [place, id] : dictionary_in(object, key).items())
        if (id == "" || (id.is_string() && worn_place(id.get_ref<const std::string&>()) == place))
            worn[place] = id;
    return worn;
}

void PlayerCustomizationManager::ready()
{
    join_group(CosmeticKeeper::GROUP);
    if (const auto saved = user_folder().read_json(SAVE_PATH))
        _equipped = _places_in(*saved, "equipped");
    service<EconomyManager>().server_state_applied.connect(this, &PlayerCustomizationManager::_apply_server_inventory);
}

std::string PlayerCustomizationManager::get_equipped_id(std::string_view place) const
{
    const auto found = _equipped.find(place);
    return found == _equipped.end() ? "" : found->second;
}

bool PlayerCustomizationManager::equip(const std::string& place, const std::string& id)
{
    // An empty id skips both checks, so a slot can be emptied without owning anything.
    if (!id.empty() && (worn_place(id) != place || !service<EconomyManager>().owns(id)))
        return false;
    // Choosing the same good again still returns true, but nothing is saved or sent.
    if (_wear(place, id))
        _send_changes();
    return true;
}

/// Returns false if the player had already chosen that.
bool PlayerCustomizationManager::_wear(const std::string& place, const std::string& id)
{
    const auto found = _equipped.find(place);
    if (found != _equipped.end() && found->second == id)
        return false;
    // A slot without an entry also reads as "". Storing "" there is a new choice, so it is saved
    // and returns true, but the looks stay the same and no signal is emitted.
    const std::string before = get_equipped_id(place);
    _equipped[place] = id;
    _save();
    if (id != before)
        equipped_changed.emit(place, id);
    return true;
}

/// Dice and emotes have their own CosmeticKeeper, because everybody has some from the start.
bool PlayerCustomizationManager::can_equip(const std::string& id) const
{
    const std::string place = worn_place(id);
    return place == "skin" || place == "yard" || place.starts_with("identity_");
}

bool PlayerCustomizationManager::is_equipped(const std::string& id) const
{
    return get_equipped_id(worn_place(id)) == id;
}

bool PlayerCustomizationManager::equip(const std::string& id)
{
    return can_equip(id) && equip(worn_place(id), id);
}

void PlayerCustomizationManager::_save() const
{
    user_folder().write_json(SAVE_PATH, {{"version", 1}, {"equipped", _equipped}});
}

// ---------------------------------------------------------------------------------------------------------------------
// Synchronisation with the server

/// Takes off what the player doesn't own any more, or everything if the player has signed out. Slots without a choice
/// on this device are filled with the choices from other devices.
void PlayerCustomizationManager::_apply_server_inventory(const Json& view)
{
    const auto is_owned = [](const std::string& id) { return id.empty() || service<EconomyManager>().owns(id); };
    // The loops run over a copy because `_wear` writes to `_equipped` and its signal can reach
    // code that changes the choices again.
    const Worn before = _equipped;
    if (view.empty()) { // the player has signed out
        // Without this value, `_send_changes` doesn't start, and one that is waiting for a reply
        // stops. The emptied slots are therefore not uploaded as choices of the player.
        _known_to_server.reset();
        for (const auto& [place, id] : before)
            _wear(place, "");
        // `_wear` has told the listeners and left "" in each slot. Those entries have to go too,
        // since they count as choices and would keep the next sign-in from filling the slots.
        _equipped.clear();
        user_folder().remove(SAVE_PATH);
        return;
    }
    for (const auto& [place, id] : before)
        if (!is_owned(id))
            _wear(place, "");
    // Only the first inventory after the start or a sign-out brings in choices from the server. If
    // this device has a choice for "skin" and the server has "skin" and "yard", only "yard" is
    // taken over; the differing "skin" is uploaded below.
    if (!_known_to_server) {
        _known_to_server = _places_in(view, "worn");
        for (const auto& [place, id] : Worn(*_known_to_server))
            if (!_equipped.contains(place) && is_owned(id))
                _wear(place, id);
    }
    _send_changes();
}

/// Sends the changes one after the other, including those made in the meantime. What the server refuses is sent again
/// with the next change.
Task<> PlayerCustomizationManager::_send_changes()
{
    // A change made during an upload needs no second run, because the running loop searches
    // `_equipped` again after each reply.
    if (_is_sending || !_known_to_server)
        co_return;
    Raised sending(_is_sending);
    // Remembered so that a reply that arrives after a change of account isn't booked for the new
    // player.
    const std::string player = service<BackendTransport>().get_user_id();
    const auto find_change = [this](const std::set<std::string>& refused) {
        return std::ranges::find_if(_equipped, [&](const auto& choice) {
            const auto found = _known_to_server->find(choice.first);
            return !refused.contains(choice.first)
                && (found == _known_to_server->end() || found->second != choice.second);
        });
    };
    // Refused slots are skipped for the rest of this run; otherwise the loop would request the
    // same change forever. The set is local, so the next run tries them again.
    std::set<std::string> refused;
    for (auto change = find_change(refused); change != _equipped.end(); change = find_change(refused)) {
        // Copied, not referenced, because `_equipped` may change during the call. If the player
        // switches from A to B meanwhile, A is recorded as known here, and the next search finds B
        // as a difference.
        const auto [place, id] = *change;
        const Json reply =
            co_await service<EconomyManager>().call_server_async("rpc_looks_wear", {{"place", place}, {"item", id}});
        if (player != service<BackendTransport>().get_user_id() || !_known_to_server)
            co_return;
        if (bool_in(reply, "ok"))
            (*_known_to_server)[place] = id;
        else
            refused.insert(place);
    }
}

// ---------------------------------------------------------------------------------------------------------------------
// In the current match

int PlayerCustomizationManager::local_cosmetic_seat() const
{
    const auto& setup = service<GameSetup>();
    if (setup.spectating)
        return -1;
    if (setup.mode == GameSetup::ONLINE)
        return setup.local_seat;
    // Offline, the device's owner plays seat 0, provided that the seat takes part and isn't played
    // by the computer.
    return setup.get_active_players().contains(0) && !setup.is_ai(0) ? 0 : -1;
}

/// Returns what another player wears in an online match, including changes since the start.
static Json _worn_by_others(const char* name, int seat)
{
    const auto* server = service<GameSetup>().mode == GameSetup::ONLINE ? find_service<MatchServer>() : nullptr;
    const Json seats = server ? dictionary_in(server->last_match_start(), name) : Json::object();
    // Seats are keyed by their number as text. Offline, or for an unlisted seat, the result is a
    // null Json, which get_id_for_seat() turns into "".
    return seats.value(std::to_string(seat), Json());
}

std::string PlayerCustomizationManager::get_id_for_seat(std::string_view place, int seat) const
{
    // The check for `seat >= 0` matters for spectators: local_cosmetic_seat() is -1 for them, and
    // a seat of -1 would otherwise count as their own.
    if (seat >= 0 && seat == local_cosmetic_seat())
        return get_equipped_id(place);
    const Json id = _worn_by_others(place == "yard" ? "equippedYards" : "equippedSkins", seat);
    return id.is_string() ? id.get<std::string>() : "";
}

PlateItems PlayerCustomizationManager::get_equipped_for_seat(int seat) const
{
    return seat >= 0 && seat == local_cosmetic_seat() ? my_items()
                                                      : plate_items(_worn_by_others("equippedIdentity", seat));
}

PlateItems PlayerCustomizationManager::my_items() const
{
    return {get_equipped_id("identity_0"), get_equipped_id("identity_1"), get_equipped_id("identity_2"),
        get_equipped_id("identity_3"), get_equipped_id("identity_4")};
}
