/*
 * Keeps a snapshot of an online match, taken when the game ends, so that a rematch or a new game
 * can still be offered after the player has left the room. _remember fills it on game_over and
 * _forget empties it when the player changes. The rematch and play_again work from this snapshot,
 * while why_not looks at the opponents as they are at the time of the call.
 */
#include "game/community/lobby/after_match.h"
#include "engine/scene/tree.h"
#include "game/community/lobby/match_friend_targets.h"
#include "game/connections/friends/social_manager.h"
#include "game/connections/invitations/rematch_modal.h"
#include "game/connections/online/matches/match_entry.h"
#include "game/home/menus/online/mode_select_online.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/ludo/match/game_events.h"

void AfterMatch::ready()
{
    tree().provide_service<MatchCompany>(*this);
    tree().provide_service<OpponentFriends>(*this);
    service<GameEvents>().game_over.connect(this, &AfterMatch::_remember);
    service<NetworkManager>().player_changed.connect(this, &AfterMatch::_forget);
}

void AfterMatch::_forget()
{
    _opponents.clear();
    _human_opponents.clear();
    _room_code.clear();
}

void AfterMatch::_remember()
{
    _opponents = MatchFriendTargets::opponents();
    _human_opponents = MatchFriendTargets::rematch_candidates();
    _room_code = text_in(service<NetworkManager>().last_match_start(), "code");
}

std::vector<MatchOpponent> AfterMatch::rematch_candidates() const
{
    // Guests can neither invite nor be invited. In a private room with guests, the players meet again by its code.
    auto candidates = _human_opponents;
    // One call both removes those who can't be befriended and tells whether there were any. With
    // three opponents and one guest, it removes 1: a room code then makes the result empty, while
    // without a code the other two remain.
    const bool is_with_guests = std::erase_if(candidates, std::not_fn(&MatchOpponent::friendable)) > 0;
    if (!service<GameInvitationManager>().is_available() || (is_with_guests && !_room_code.empty()))
        return {};
    return candidates;
}

void AfterMatch::offer_rematch()
{
    std::vector<RematchModal::Target> targets;
    for (const MatchOpponent& opponent : rematch_candidates())
        targets.push_back({opponent.user_id, opponent.name});
    // Needs a node in VICTORY_GROUP, as the modal becomes a child of the first one.
    auto& modal = tree().group(NavStack::VICTORY_GROUP).front()->add<RematchModal>();
    modal.rematch_created.connect(this, [] { MatchEntry::enter_lobby(); });
    modal.open(targets, service<GameSetup>().freestyle_variant);
}

void AfterMatch::play_again()
{
    const auto& setup = service<GameSetup>();
    // The stake and the setup are read before leave_match() gives up the match they belong to.
    const bool had_stake = !service<NetworkManager>().get_match_stake().empty();
    ModeSelectOnline::pending_open_stakes = had_stake;
    // Searches at once only if there is neither a room to rejoin nor a stake. The size is kept
    // within 2 to 4, so 1 becomes 2.
    if (_room_code.empty() && !had_stake)
        ModeSelectOnline::pending_auto_search_size = std::clamp(setup.player_count, 2, 4);
    ModeSelectOnline::pending_join_code = _room_code;
    ModeSelectOnline::pending_event_id = setup.active_event_id;
    leave_match();
    service<NavStack>().reset(std::string(ModeSelectOnline::SCENE), {std::string(NavStack::MAIN_MENU_SCENE)});
}

void AfterMatch::leave_match()
{
    service<NetworkManager>().leave_match_async();
}

std::string AfterMatch::why_not(const std::string& user_id) const
{
    const auto opponents = MatchFriendTargets::opponents();
    const auto found = std::ranges::find(opponents, user_id, &MatchOpponent::user_id);
    // An unknown id is judged as an empty MatchOpponent.
    const auto action = MatchFriendTargets::action_state(found == opponents.end() ? MatchOpponent() : *found);
    return action.enabled ? "" : action.text;
}

Task<bool> AfterMatch::add(std::string user_id)
{
    co_return (co_await service<SocialManager>().send_friend_request_async(std::move(user_id))).ok;
}
