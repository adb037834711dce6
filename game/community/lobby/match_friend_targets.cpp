/*
 * Reads the other players of an online match from the message that started it, and works out the
 * text and state of the button for a friend request. The functions keep nothing themselves: each
 * call asks the services again, so a changed relation shows up the next time. Outside an online
 * match, the lists are empty.
 */
#include "game/community/lobby/match_friend_targets.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "game/connections/friends/social_manager.h"
#include "game/connections/online/player_identity.h"
#include "game/connections/online/session/network_manager.h"
#include "game/ludo/match/game_setup.h"

bool MatchFriendTargets::is_online_match()
{
    return service<GameSetup>().mode == GameSetup::ONLINE && !service<NetworkManager>().last_match_start().empty();
}

std::vector<MatchOpponent> MatchFriendTargets::opponents()
{
    const auto& network = service<NetworkManager>();
    const Json start = network.last_match_start();
    std::vector<MatchOpponent> opponents;
    if (!is_online_match())
        return opponents;
    for (const auto& [user_id, seat] : dictionary_in(start, "seatOfUser").items()) {
        if (user_id.empty() || user_id == network.get_user_id())
            continue;
        // The message maps users to seats, but its names and its friendable flags are keyed by the
        // seat as text: a user at seat 2 is looked up under "2".
        const int number = int32_in(dictionary_in(start, "seatOfUser"), user_id, -1);
        const std::string key = std::to_string(number);
        const bool is_bot = network.is_bot_seat(number);
        // A computer player gets an empty id, so that callers can't take it for a person, and a
        // generic name made from its own id.
        opponents.push_back({number, is_bot ? "" : user_id,
            is_bot ? PlayerIdentity::generic_name(user_id) : text_in(dictionary_in(start, "displayNames"), key), is_bot,
            bool_in(dictionary_in(start, "friendable"), key),
            service<SocialManager>().existing_relation_state(user_id)});
    }
    // The dictionary is keyed by user, so its order says nothing about the seats.
    std::ranges::sort(opponents, {}, &MatchOpponent::seat);
    return opponents;
}

std::vector<MatchOpponent> MatchFriendTargets::rematch_candidates()
{
    auto people = opponents();
    std::erase_if(people, std::mem_fn(&MatchOpponent::is_bot));
    return people;
}

MatchOpponent MatchFriendTargets::opponent_at_seat(int seat)
{
    const auto all = opponents();
    const auto found = std::ranges::find(all, seat, &MatchOpponent::seat);
    return found == all.end() ? MatchOpponent() : *found;
}

// The checks go from general to particular: no service, then a player who can't be befriended,
// then the relation. The button is enabled in two cases: to accept a request that was received,
// and to send one if none of the named relations applies.
MatchFriendTargets::Action MatchFriendTargets::action_state(const MatchOpponent& opponent)
{
    if (!service<SocialManager>().is_available())
        return {tr(service<NetworkManager>().has_account() ? "Pas de connexion" : "Compte requis"), false};
    if (!opponent.friendable)
        return {tr("Joue en invité"), false};
    switch (opponent.relation) {
    case SocialManager::FRIEND:
        return {tr("Déjà ami"), false};
    case SocialManager::INVITE_SENT:
        return {tr("En attente"), false};
    case SocialManager::INVITE_RECEIVED:
        return {tr("Accepter"), true};
    case SocialManager::BLOCKED:
        return {tr("Bloqué"), false};
    default:
        return {tr("Ajouter"), true};
    }
}
