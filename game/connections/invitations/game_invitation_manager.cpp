/*
 * Handles invitations to matches in both directions, and rematches. Incoming ones are fetched as a
 * whole into _pending and offered one at a time in a popup; _asked remembers which ones the player
 * has been offered while free, so that they don't pop up again by themselves. Accepting leaves any
 * current match, joins the new one and enters its lobby. Outgoing invitations belong to one hosted
 * match and are dropped when another is hosted. Steps that wait for the network take a run from
 * _rooms and check afterwards whether it is still current, since the player may have given up
 * meanwhile.
 */
#include "game/connections/invitations/game_invitation_manager.h"
#include "engine/base/log.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/layer.h"
#include "game/connections/friends/presence_manager.h"
#include "game/connections/invitations/game_invitation_modal.h"
#include "game/connections/online/matches/match_entry.h"
#include "game/connections/online/remote_config.h"
#include "game/connections/online/session/network_manager.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/ludo/match/game_events.h"

/// Over every screen and dialog.
static constexpr int LAYER = NavStack::LAYER + 1;
static constexpr char REMATCH[] = "REMATCH";

static NetworkManager& _network()
{
    return service<NetworkManager>();
}

/// True while the player is in an online match or searching for one. Once the result is shown, they are free for the
/// next.
static bool _is_playing()
{
    return _network().is_searching_ranked()
        || (_network().is_connected_to_match() && !service<NavStack>().victory_is_shown());
}

void GameInvitationManager::ready()
{
    _modal = &add<Layer>(LAYER).add<GameInvitationModal>();
    _modal->accepted.connect(this, &GameInvitationManager::_accept_from_modal);
    _modal->declined.connect(this, &GameInvitationManager::_decline_from_modal);
    // Closing the popup makes room for the next invitation that had to wait.
    _modal->closed.connect(this, &GameInvitationManager::_show_missed_invitation);
    _network().socket_connected.connect(this, &GameInvitationManager::_show_missed_invitation);
    tree().scene_changed.connect(this, [this] {
        // Only the main menu triggers this, so that a missed invitation doesn't pop up on the way
        // through other screens.
        if (service<NavStack>().current_scene_path() == NavStack::MAIN_MENU_SCENE)
            _show_missed_invitation();
    });
    _network().received_notification.connect(this, &GameInvitationManager::_handle_notification);
    _network().player_changed.connect(this, &GameInvitationManager::_forget_all);
    // The player has joined a room in another way, so an invitation that was shown before is obsolete.
    service<GameEvents>().net_lobby_state.connect(this, [this] {
        // An invitation that was shown during a match isn't in _asked, so lobby updates of that
        // match don't close it.
        if (_asked.contains(_modal->invitation_id()))
            _modal->close();
    });
}

void GameInvitationManager::_forget_all()
{
    // The lists are emptied before the popup closes, because its closed signal leads to
    // _show_missed_invitation, which must not work with the former player's invitations.
    _pending.clear();
    _asked.clear();
    // Stops operations that are still waiting from carrying on for the new player: their runs are
    // no longer current.
    _rooms.end_all();
    _modal->close();
    clear_outgoing();
    invitations_updated.emit();
}

bool GameInvitationManager::is_available() const
{
    return _network().is_authenticated() && !_network().is_guest();
}

bool GameInvitationManager::can_invite(const std::string& user_id) const
{
    // An empty reason means that the player can be invited, so both functions follow the same
    // rules.
    return invite_blocked_reason(user_id).empty();
}

std::string GameInvitationManager::invite_blocked_reason(const std::string& user_id) const
{
    // Tells two cases apart: a player with an account lacks only the connection, while a guest
    // needs an account.
    if (!is_available())
        return tr(_network().has_account() ? "Pas de connexion" : "Compte requis");
    // Only IN_GAME prevents an invitation; friends who are away or offline can still be invited.
    const bool is_in_match = service<PresenceManager>().get_presence(user_id) == PresenceManager::IN_GAME;
    return is_in_match ? tr("Déjà en partie") : "";
}

// ---------------------------------------------------------------------------------------------------------------------
// Invitations to the player

Task<> GameInvitationManager::synchronize_async()
{
    if (!is_available())
        co_return;
    auto answer = co_await _network().fetch_pending_game_invitations_async();
    // After a failure, the invitations fetched before are kept and no signal is emitted.
    if (!answer.ok) {
        log_warning(
            "GameInvitationManager: échec de la synchronisation ({})", answer.error.empty() ? "?" : answer.error);
        co_return;
    }
    _pending = std::move(answer.invitations);
    invitations_updated.emit();
}

const GameInvitation* GameInvitationManager::_find_pending(const std::string& invitation_id) const
{
    // The pointer leads into _pending and is valid only until that list changes, so copy the
    // invitation before waiting or emitting a signal.
    const auto found = std::ranges::find(_pending, invitation_id, &GameInvitation::invitation_id);
    return found == _pending.end() ? nullptr : &*found;
}

void GameInvitationManager::_forget(const std::string& invitation_id)
{
    std::erase_if(_pending, [&](const GameInvitation& one) { return one.invitation_id == invitation_id; });
    invitations_updated.emit();
}

Task<GameInvitationManager::Accepted> GameInvitationManager::accept_async(std::string invitation_id)
{
    if (!is_available())
        co_return Accepted{.error = service<BackendTransport>().account_trouble()};
    // Checked before the back end is told, so that a player who is busy doesn't use up the
    // invitation.
    if (_is_playing())
        co_return Accepted{.error = "already_in_game"};
    // Remembers the current run without starting a new one. If give_up_room or _forget_all ends it
    // while the calls below are waiting, the function returns "given_up" instead of joining.
    const auto run = _rooms.now();
    const auto answer = co_await _network().accept_game_invitation_async(invitation_id);
    if (!answer.ok) {
        co_await synchronize_async(); // the invitation may have expired or been withdrawn
        co_return Accepted{.error = answer.error};
    }
    // Joining needs the socket. The match id is returned along with this error and the next,
    // because the invitation has already been accepted by then.
    if (!_network().is_socket_connected() && !co_await _network().connect_socket_async())
        co_return Accepted{.match_id = answer.match_id, .error = "no_socket"};
    if (!run.is_current())
        co_return Accepted{.match_id = answer.match_id, .error = "given_up"};
    if (_network().is_connected_to_match())
        co_await _network().leave_match_async(); // the finished match
    const auto joined = co_await _network().join_match_by_id_async(answer.match_id);
    // Removed even if joining fails, since the back end has already counted the invitation as
    // accepted.
    _forget(invitation_id);
    co_return Accepted{joined.ok, answer.match_id, joined.ok ? "" : "game_full"};
}

Task<CallResult> GameInvitationManager::decline_async(std::string invitation_id)
{
    if (!is_available())
        co_return CallResult{false, service<BackendTransport>().account_trouble()};
    const CallResult answer = co_await _network().decline_game_invitation_async(invitation_id);
    // After a failure the invitation stays in _pending, where ask_again can still find it.
    if (answer.ok)
        _forget(invitation_id);
    co_return answer;
}

// The popup -----------------------------------------------------------------------------------------------------------

void GameInvitationManager::show_invitation_modal(const GameInvitation& invitation)
{
    // One invitation at a time: another one stays in _pending and is picked up by
    // _show_missed_invitation when the popup closes.
    if (!_modal->invitation_id().empty())
        return;
    // During a match the invitation is shown but not marked, so that it is offered again once the
    // player is free.
    if (!_is_playing())
        _asked.insert(invitation.invitation_id);
    _modal->open(invitation, _is_playing());
}

bool GameInvitationManager::ask_again()
{
    // Searches from the end for the last invitation that can still be joined, and ignores _asked,
    // because here the player wants to see it again.
    const auto last = std::find_if(_pending.rbegin(), _pending.rend(), [](const auto& one) { return one.joinable; });
    if (last == _pending.rend())
        return false;
    show_invitation_modal(GameInvitation(*last));
    return true;
}

/// Leaves an offline match, after the usual question. Returns false if the player stays in it.
Task<bool> GameInvitationManager::_leave_own_match()
{
    auto& nav = service<NavStack>();
    // Without an offline match there is nothing to ask, and the caller can go on at once.
    if (!nav.read_state().match)
        co_return true;
    _modal->hide();
    // The popup that was on top before the question. Comparing with it tells the question apart
    // from a dialog that was already open; otherwise the loop below would wait for that one too.
    const Weak<ModalBase> below(nav.topmost_popup());
    const auto is_asked = [&] { return nav.topmost_popup() && below != nav.topmost_popup(); };
    nav.quit_match_requested.emit();
    // Waits until the question has been answered and the change of scene, if any, has ended. Only
    // then does the match state show what the player chose.
    while (is_asked() || nav.is_loading())
        co_await next_frame();
    const bool has_left = !nav.read_state().match;
    // If the player stays, the popup remains hidden, and _accept_from_modal closes it.
    if (has_left)
        _modal->show();
    co_return has_left;
}

Task<> GameInvitationManager::_accept_from_modal(std::string invitation_id)
{
    if (!co_await _leave_own_match()) {
        _modal->close();
        co_return;
    }
    const Accepted accepted = co_await accept_async(invitation_id);
    if (!accepted.ok) {
        _asked.erase(invitation_id); // the player can try again if the invitation is still valid
        _modal->show_error(map_error(accepted.error));
        co_return;
    }
    _modal->close();
    invitation_accepted.emit(accepted.match_id);
    // The lobby is entered only when no scene is loading any more, since listeners of
    // invitation_accepted may have started a change of scene.
    while (service<NavStack>().is_loading())
        co_await next_frame();
    MatchEntry::enter_lobby();
}

Task<> GameInvitationManager::_decline_from_modal(std::string invitation_id)
{
    // The popup closes whether or not declining succeeded, so a network error doesn't hold the
    // player up.
    co_await decline_async(std::move(invitation_id));
    _modal->close();
}

/// Shows an invitation that arrived while the game was closed or offline, or busy with a match or another invitation.
Task<> GameInvitationManager::_show_missed_invitation()
{
    const auto is_new = [this](const GameInvitation& one) { return !_asked.contains(one.invitation_id); };
    // Checked before fetching to save a useless request, and again for _is_playing afterwards,
    // because a match may have begun during the wait.
    if (_is_playing() || !_modal->invitation_id().empty())
        co_return;
    co_await synchronize_async();
    const auto next =
        std::ranges::find_if(_pending, [&](const GameInvitation& one) { return one.joinable && is_new(one); });
    if (next != _pending.end() && !_is_playing())
        show_invitation_modal(*next);
}

Task<> GameInvitationManager::_handle_notification(NotificationRecord notification)
{
    // The notification is a copy owned by this coroutine, so data stays valid while it waits.
    const Json& data = dictionary_in(notification.content, "data");
    const std::string invitation_id = text_in(data, "invitation_id");
    using enum NotificationCode;
    switch (notification.code) {
    case GAME_INVITATION:
        // The notification supplies just the id; the invitation itself comes from the fetched
        // list. If it isn't there, for example because the fetch failed, nothing is shown or
        // emitted.
        co_await synchronize_async();
        if (const GameInvitation* found = _find_pending(invitation_id)) {
            // Copied because listeners of the signal may accept or decline, which changes _pending
            // and would leave the pointer dangling.
            const GameInvitation invitation = *found;
            show_invitation_modal(invitation);
            invitation_received.emit(invitation);
        }
        break;
    case GAME_INVITATION_CANCELLED:
        // The popup explains what happened instead of vanishing under the player's finger. An
        // invitation that isn't being shown just disappears from the list.
        if (_modal->invitation_id() == invitation_id)
            _modal->show_error(map_error("game_closed"));
        co_await synchronize_async();
        break;
    case GAME_INVITATION_ACCEPTED:
    case GAME_INVITATION_DECLINED:
        _handle_answer(invitation_id, text_in(data, "user_id", notification.sender_id),
            content_actor_name(notification), notification.code == GAME_INVITATION_ACCEPTED);
        break;
    default:
        break;
    }
}

// ---------------------------------------------------------------------------------------------------------------------
// Invitations to the room that the player hosts

void GameInvitationManager::begin_hosting(const std::string& match_id)
{
    // Invitations to a former room mean nothing in a new one. Calling this again with the same id
    // keeps them.
    if (_hosted_match_id != match_id)
        _outgoing.clear();
    _hosted_match_id = match_id;
}

void GameInvitationManager::clear_outgoing()
{
    _outgoing.clear();
    _hosted_match_id.clear();
}

std::vector<GameInvitationManager::Outgoing> GameInvitationManager::get_outgoing() const
{
    // Works on a copy, so expired entries are hidden from callers but stay in _outgoing. An expiry
    // of 0 means none is known, and the entry is kept. One that expires at 5000 ms is already gone
    // when the clock shows 5000.
    auto current = _outgoing;
    std::erase_if(current, [now = tree().clock().unix_milliseconds()](const Outgoing& one) {
        return one.expires_at_ms > 0 && one.expires_at_ms <= now;
    });
    return current;
}

bool GameInvitationManager::has_pending_outgoing_to(const std::string& user_id) const
{
    // A declined or expired invitation doesn't count, so the same player can be invited again.
    return std::ranges::any_of(
        get_outgoing(), [&](const Outgoing& one) { return one.user_id == user_id && one.status == "PENDING"; });
}

Task<SentGameInvitation> GameInvitationManager::invite_async(
    std::string receiver_user_id, std::string receiver_name, std::string match_id, std::string source)
{
    if (!is_available())
        co_return SentGameInvitation{{false, service<BackendTransport>().account_trouble()}};
    auto sent = co_await _network().create_game_invitation_async(receiver_user_id, match_id, source);
    // The player may have switched rooms during the wait; an invitation to another match must not
    // appear among those of the hosted one.
    if (sent.ok && match_id == _hosted_match_id) {
        std::int64_t expires_at_ms = int_in(sent.raw, "expires_at_ms");
        // The expiry is converted to this device's clock, which get_outgoing compares it with.
        // Without the RemoteConfig service it is used as received.
        if (const auto* config = find_service<RemoteConfig>(); config && expires_at_ms > 0)
            expires_at_ms = config->device_time_ms(expires_at_ms);
        // Keeps at most one entry per player: a new invitation replaces an earlier one, including
        // a declined one.
        std::erase_if(_outgoing, [&](const Outgoing& one) { return one.user_id == receiver_user_id; });
        _outgoing.push_back({sent.invitation_id, receiver_user_id, receiver_name, "PENDING", expires_at_ms});
    }
    co_return sent;
}

Task<CallResult> GameInvitationManager::cancel_async(std::string invitation_id)
{
    const auto found = std::ranges::find(_outgoing, invitation_id, &Outgoing::invitation_id);
    if (found == _outgoing.end())
        co_return CallResult{false, "not_found"};
    const CallResult answer = co_await _network().cancel_game_invitation_async(invitation_id, found->user_id);
    // Erased by id and not through found, because _outgoing may have changed during the wait and
    // made the iterator invalid.
    if (answer.ok)
        std::erase_if(_outgoing, [&](const Outgoing& one) { return one.invitation_id == invitation_id; });
    co_return answer;
}

void GameInvitationManager::_handle_answer(
    const std::string& invitation_id, const std::string& user_id, const std::string& user_name, bool accepted)
{
    const auto found = std::ranges::find(_outgoing, invitation_id, &Outgoing::invitation_id);
    // An accepted invitation is done and leaves the list, while a declined one stays with its new
    // status so that it can be shown. The signal is emitted even if the invitation isn't in the
    // list.
    if (found != _outgoing.end() && accepted)
        _outgoing.erase(found);
    else if (found != _outgoing.end())
        found->status = "DECLINED";
    outgoing_invitation_answered.emit(invitation_id, user_id, user_name, accepted);
}

// ---------------------------------------------------------------------------------------------------------------------
// Rematch

Task<GameInvitationManager::Rematch> GameInvitationManager::start_rematch_async(
    std::vector<Target> targets, int room_size, std::string variant)
{
    if (!is_available())
        co_return Rematch{.error = service<BackendTransport>().account_trouble()};
    if (targets.empty())
        co_return Rematch{.error = "no_targets"};
    if (!_network().is_socket_connected() && !co_await _network().connect_socket_async())
        co_return Rematch{.error = "no_socket"};
    // Begins a new run, which give_up_room can end. Each wait below may be the moment when that
    // happens.
    const auto run = _rooms.begin();
    if (_network().is_connected_to_match())
        co_await _network().leave_match_async();
    // If the player gave up while the old match was being left, the first test keeps a room from
    // being created at all.
    if (!run.is_current()
        || (co_await _network().create_private_match_async(room_size, Json::object(), variant)).empty())
        co_return Rematch{.error = "create_failed"};
    Rematch rematch{.ok = true, .match_id = _network().match_id};
    begin_hosting(rematch.match_id);
    for (const Target& target : targets) {
        // A target without an id appears in neither invited nor failed. Once the player has given
        // up, the remaining targets are passed over.
        if (target.user_id.empty() || !run.is_current())
            continue;
        const auto sent = co_await invite_async(target.user_id, target.display_name, rematch.match_id, REMATCH);
        // Two players can start the same rematch at once. Here the receiver has already invited
        // this player, and the reply carries that invitation's id; the room just made is abandoned
        // for theirs, and no more invitations are sent.
        if (sent.error == "invited_by_receiver") {
            rematch = co_await _join_rematch(sent.invitation_id);
            break;
        }
        if (sent.ok)
            rematch.invited.push_back(target.user_id);
        else
            rematch.failed.push_back({target.user_id, target.display_name, sent.error});
    }
    // give_up_room may have tried to leave before the room existed, so it is left here. The ids
    // are compared so that a different match the player has joined since isn't left by mistake.
    if (!run.is_current() && _network().match_id == rematch.match_id)
        _network().leave_match_async();
    co_return rematch;
}

void GameInvitationManager::give_up_room()
{
    // Ends the runs first, so that waiting operations see that the player gave up when they
    // resume.
    _rooms.end_all();
    _network().leave_match_async();
}

/// Joins the room of another player who was quicker to start the same rematch.
Task<GameInvitationManager::Rematch> GameInvitationManager::_join_rematch(std::string invitation_id)
{
    clear_outgoing();
    // Must come before accept_async, which refuses with "already_in_game" while the player is
    // connected to a match whose result isn't shown, such as the new room.
    co_await _network().leave_match_async();
    const Accepted accepted = co_await accept_async(std::move(invitation_id));
    _modal->close(); // it may show the same invitation
    co_return Rematch{.ok = accepted.ok, .match_id = accepted.match_id, .error = accepted.error};
}

// ---------------------------------------------------------------------------------------------------------------------

std::string GameInvitationManager::content_actor_name(const NotificationRecord& notification)
{
    // Prefers actorName and falls back to fromUsername; the result is empty if the notification
    // has neither.
    const std::string name = text_in(notification.content, "actorName");
    return name.empty() ? text_in(notification.content, "fromUsername") : name;
}

std::string GameInvitationManager::map_error(std::string_view code)
{
    // Pairs error codes, from the back end as well as from this class, with texts for the player.
    // Different codes may share a text, as the two for a missing connection do.
    static constexpr std::pair<std::string_view, const char*> TEXTS[] = {
        {"account_required", "Un compte est requis pour inviter des amis."},
        {"target_account_required", "Ce joueur doit d'abord créer un compte."},
        {"not_authorized", "Vous ne pouvez inviter que vos amis ou vos adversaires récents."},
        {"not_in_lobby", "Vous n'êtes plus dans ce salon."},
        {"game_started", "La partie a déjà commencé."},
        {"game_full", "Cette partie est complète."},
        {"game_closed", "Cette partie n'est plus disponible."},
        {"expired", "Cette invitation a expiré."},
        {"already_resolved", "Cette invitation a déjà été traitée."},
        {"already_in_game", "Vous êtes actuellement en partie."},
        {"suspended", "Votre compte est suspendu. Consultez vos notifications."},
        {"cannot_invite_self", "Vous ne pouvez pas vous inviter vous-même."},
        {"too_many_pending", "Trop d'invitations en attente pour cette partie."},
        {"rate_limited", "Trop d'invitations envoyées. Réessayez plus tard."},
        {"not_found", "Cette invitation n'existe plus."},
        {"no_targets", "Choisissez au moins un joueur pour la revanche."},
        {"create_failed", "Impossible de créer le salon de revanche."},
        {"no_socket", "Connexion au serveur impossible."},
        {"not_authenticated", "Connexion au serveur impossible."},
    };
    // A code without an entry gets the general text, so a new error code still gives the player a
    // readable message. Translation happens at each call and not in the static table.
    const auto* found = std::ranges::find(TEXTS, code, [](const auto& entry) { return entry.first; });
    return tr(found == std::end(TEXTS) ? "Action impossible pour le moment." : found->second);
}
