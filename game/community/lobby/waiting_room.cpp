/*
 * Keeps a copy of what the session last said about the match and turns it into the texts of the
 * waiting room. `note_match` and `note_state` take the copies; the methods combine them with
 * values read live from the network manager, such as the search, the stake and the player's own
 * id. Until a state has arrived, the kind of match and the chosen party size stand in for it. No
 * text is stored, so each one holds just for the moment of the call.
 */
#include "game/community/lobby/waiting_room.h"
#include "engine/base/amount.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "game/connections/online/player_identity.h"
#include "game/connections/online/session/network_manager.h"
#include "game/home/menus/online/online_rules_info.h"
#include "game/ludo/match/game_setup.h"
#include "game/ludo/rules/freestyle_variant.h"

static const NetworkManager& _network()
{
    return service<NetworkManager>();
}

void WaitingRoom::note_match()
{
    match_id = _network().match_id;
    event_id = _network().match_event_id;
    // During a search there is no match whose kind could be taken over, and the search is a ranked
    // one.
    kind = is_searching() ? OnlineMatchType::RANKED : _network().match_kind;
}

void WaitingRoom::note_state()
{
    state = LobbyState::from_payload(_network().last_lobby_state);
    table = text_in(_network().get_match_stake(), "table");
    is_paused = bool_in(_network().last_lobby_state, "isPaused");
}

bool WaitingRoom::is_searching() const
{
    return _network().match_id.empty() && _network().is_searching_ranked();
}

/// Until the back end has sent the room's state, this depends on how the player got here.
bool WaitingRoom::is_private() const
{
    if (!state.mode.empty())
        return state.mode == LobbyState::MODE_PRIVATE;
    return kind == OnlineMatchType::PRIVATE || kind == OnlineMatchType::UNKNOWN;
}

bool WaitingRoom::is_host() const
{
    // In a public room, nobody counts as host, even if the state names one.
    return is_private() && state.is_host(_network().get_user_id());
}

int WaitingRoom::capacity() const
{
    if (!state.empty)
        return state.target_size;
    const int size = is_searching() ? _network().ranked_party_size : service<GameSetup>().player_count;
    // Without a usable size, 4 places are assumed; a size of 1 becomes 2, and 6 becomes 4. The
    // size in a received state is taken as it is.
    return size > 0 ? std::clamp(size, 2, 4) : 4;
}

std::string WaitingRoom::name_of(const std::string& user_id) const
{
    auto& identity = service<PlayerIdentity>();
    const std::string sent_name = state.name_of(user_id), club = state.club_tag_of(user_id);
    // Although this method is const, it changes a shared service: each lookup also hands over the
    // name that was last sent.
    identity.remember(user_id, sent_name);
    const std::string name = identity.resolve(user_id, sent_name);
    return club.empty() ? name : "[" + club + "] " + name;
}

std::string WaitingRoom::title() const
{
    // A variant comes first, so its name is the title in private and public rooms alike.
    if (const auto* variant = FreestyleVariant::info(state.freestyle))
        return tr("Salon « %s »", variant->short_name);
    if (is_private())
        return "Salon privé";
    const bool is_ranked = state.mode == LobbyState::MODE_RANKED || kind == OnlineMatchType::RANKED;
    return is_ranked ? "Partie classée" : "Partie rapide";
}

std::string WaitingRoom::rules() const
{
    const auto* variant = FreestyleVariant::info(state.freestyle);
    const std::string rules =
        tr("%s · %d joueurs", variant ? tr(variant->name) : OnlineRulesInfo::summary_text(), capacity());
    const Json stake = _network().get_match_stake();
    // A match without a stake has a single line of rules.
    if (stake.empty())
        return rules;
    return rules + "\n"
        + tr("%s · Mise %d · Pot %d pièces", tr(text_in(stake, "name", "Table à mise")),
            amount_text(int_in(stake, "amount")), amount_text(int_in(stake, "payout")));
}

std::string WaitingRoom::status() const
{
    const int count = state.player_count, size = state.target_size;
    // The order matters: the first case that fits wins. The counts mean nothing before a state is
    // there, and a pause hides a countdown.
    if (is_searching())
        return tr("Recherche d'adversaires de ton niveau…");
    if (state.empty)
        return tr("Connexion au salon…");
    if (is_paused)
        return tr("Le jeu fait une petite pause. La partie commence dans quelques minutes.");
    if (state.has_countdown())
        return tr("La partie démarre dans %d…", state.countdown_sec);
    if (!is_private())
        return tr("Recherche d'adversaires — %d/%d", count, size);
    if (!is_host())
        return state.is_full() ? tr("Salon complet — en attente de l'hôte.")
                               : tr("En attente de l'hôte — %d/%d joueurs", count, size);
    // From here on, the player is the host. Alone, they read that two are needed; with 3 of 4
    // players and enough of them ready, they read "3/4".
    if (count < 2)
        return tr("Il faut être au moins deux pour lancer la partie.");
    // Reached with two or more players, so the count alone doesn't decide whether the match can
    // begin.
    if (!state.is_enough())
        return tr("On attend que l'autre joueur se reconnecte.");
    return state.is_full() ? tr("Salon complet — lance quand tu es prêt.")
                           : tr("%d/%d joueurs — lance quand tu veux.", count, size);
}
