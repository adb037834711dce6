/*
 * Sends a change of look either straight to PlayerCustomizationManager or, for pawns and yards
 * online, to the server. In the second case ask notes the awaited place and id and starts a timer,
 * and the wait ends with a matching answer, a refusal or the timeout. These three paths meet in
 * _end_waiting, so listeners of changed learn the result in one way.
 */
#include "game/belongings/wardrobe/look_change.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "game/belongings/economy/player_customization_manager.h"
#include "game/connections/online/session/network_manager.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/game_setup.h"

static constexpr char NO_CHANGES_LEFT[] = "Plus de changement possible cette partie (3 au maximum).";

static std::string _refusal_text(const std::string& reason)
{
    static const std::map<std::string, const char*> REJECT_MESSAGES{{"loadout_limit", NO_CHANGES_LEFT},
        {"loadout_cooldown", "Patiente un peu avant de changer encore."},
        {"loadout_not_owned", "Ce skin n'est pas dans ton inventaire."},
        {"loadout_not_playing", "La partie n'est pas en cours."},
        {"loadout_not_participant", "Seuls les joueurs peuvent changer de look."},
        {"loadout_unknown_item", "Ce skin est inconnu du serveur."}, {"loadout_invalid", "Demande invalide."},
        {"loadout_unchanged", "Tu portes déjà ce look."}};
    // A reason that isn't in the table gets the general refusal.
    const auto found = REJECT_MESSAGES.find(reason);
    return tr(found == REJECT_MESSAGES.end() ? "Changement refusé." : found->second);
}

void LookChange::ready()
{
    auto& events = service<GameEvents>();
    events.net_loadout_changed.connect(this, &LookChange::_on_changed);
    events.net_loadout_rejected.connect(this, [this](const std::string& reason) {
        // Takes over the server's verdict, so that blocked_reason stops further requests without
        // sending them.
        if (reason == "loadout_limit")
            _changes_left = 0;
        _end_waiting(_refusal_text(reason));
    });
    _patience.timeout.connect(
        this, [this] { _end_waiting(tr("Le serveur n'a pas répondu. Réessaie dans un instant.")); });
}

bool LookChange::is_server_decided(std::string_view place)
{
    return service<GameSetup>().mode == GameSetup::ONLINE && place != "die";
}

int LookChange::wait_s() const
{
    // A change 5,500 ms ago leaves 14,500 ms, and (14,500 + 999) / 1000 gives 15 s. The initial
    // _last_change_ms of -20,000 leaves nothing to wait for at the start of the clock.
    const std::int64_t left = _last_change_ms + ONLINE_COOLDOWN_MS - tree().clock().milliseconds();
    return int((std::max<std::int64_t>(left, 0) + 999) / 1000);
}

std::string LookChange::blocked_reason(std::string_view place) const
{
    if (!is_server_decided(place))
        return "";
    if (is_awaited())
        return tr("Changement en cours…");
    // Checked before the cooldown, because waiting doesn't help once the changes are used up.
    if (_changes_left <= 0)
        return tr(NO_CHANGES_LEFT);
    return wait_s() > 0 ? tr("Encore %d s avant le prochain changement.", wait_s()) : "";
}

std::string LookChange::ask(const std::string& place, const std::string& id)
{
    if (std::string reason = blocked_reason(place); !reason.empty())
        return reason;
    if (!is_server_decided(place)) {
        if (!service<PlayerCustomizationManager>().equip(place, id))
            return tr("Impossible d'équiper ce look.");
        equip_done.emit();
        return "";
    }
    auto& link = service<NetworkManager>();
    // The skin is the first argument and the yard the second, with {} in place of the skin that
    // isn't changed.
    if (!(place == "skin" ? link.send_loadout_change(id) : link.send_loadout_change({}, id)))
        return tr("Pas de connexion à la partie.");
    // Noted only after the request was sent, so a failed send doesn't leave the player waiting.
    _awaited_place = place;
    _awaited_id = id;
    _patience.start(ANSWER_TIMEOUT_SEC);
    changed.emit("");
    return "";
}

/// The managers of skins and yards have already applied the change. It may answer a request that has timed out.
void LookChange::_on_changed(int seat, const std::string& skin, const std::string& yard, int changes_left)
{
    // Changes of the other seats arrive here too.
    if (seat != service<PlayerCustomizationManager>().local_cosmetic_seat())
        return;
    // A negative number carries no count, so the last known one is kept.
    if (changes_left >= 0)
        _changes_left = changes_left;
    _last_change_ms = tree().clock().milliseconds();
    // An answer for another look updates the count and the cooldown but leaves a running request
    // waiting.
    if (!is_awaited() || _awaited_id != (_awaited_place == "skin" ? skin : yard))
        return changed.emit("");
    // Comes before equip_done, so that its listeners find is_awaited() false.
    _end_waiting("");
    equip_done.emit();
}

void LookChange::_end_waiting(const std::string& refusal)
{
    _patience.stop();
    // is_awaited() tests only the place, so the id can stay. It must be cleared before the signal,
    // whose listeners read the state.
    _awaited_place.clear();
    changed.emit(refusal);
}
