#include "game/community/lobby/way_back.h"
#include "engine/base/translation.h"
#include "engine/files/folder.h"
#include "engine/scene/tree.h"
#include "engine/scene/within.h"
#include "engine/ui/layer.h"
#include "game/community/lobby/deep_link_manager.h"
#include "game/community/lobby/private_lobby_screen.h"
#include "game/connections/online/calls/backend_transport.h"
#include "game/connections/online/matches/match_entry.h"
#include "game/connections/online/matches/network_controller.h"
#include "game/connections/online/session/network_manager.h"
#include "game/interface/display/notices.h"
#include "game/interface/widgets/dialogs/confirm_modal.h"
#include "game/ludo/match/game_events.h"

void WayBack::ready()
{
    _question = &add<Layer>(NavStack::LAYER + 1).add<ConfirmModal>();
    auto& network = service<NetworkManager>();
    network.player_changed.connect(this, &WayBack::forget);
    network.match_left.connect(this, &WayBack::forget);
    auto& events = service<GameEvents>();
    events.net_match_started.connect(this, &WayBack::_note_seat);
    events.net_game_over.connect(this, &WayBack::forget);
    events.connection_lost.connect(this, &WayBack::_return_to_room);
    _return();
}

void WayBack::note(const std::string& match_id)
{
    user_folder().write_json(SAVE_PATH, {{"user_id", service<NetworkManager>().get_user_id()}, {"match_id", match_id}});
}

void WayBack::_note_seat()
{
    const auto& network = service<NetworkManager>();
    if (network.local_seat >= 0)
        user_folder().write_json(SAVE_PATH,
            {{"user_id", network.get_user_id()}, {"match_id", network.match_id}, {"seat", network.local_seat},
                {"kind", int(network.match_kind)}, {"event_id", network.match_event_id},
                {"began_at_ms", tree().clock().unix_milliseconds()}});
}

void WayBack::forget()
{
    if (user_folder().exists(SAVE_PATH))
        user_folder().remove(SAVE_PATH);
}

/// Players whose connection is interrupted win if all others leave, but don't see it.
static Task<bool> _has_won(std::string match_id)
{
    const auto details = co_await service<BackendTransport>().fetch_match_details_async(std::move(match_id));
    co_return (details.match && details.match->winner_id == service<NetworkManager>().get_user_id());
}

/// Called when the match is lost and the player is on the way to the home screen. If only their own connection was
/// interrupted, the others play on, and this player stays there.
Task<> WayBack::_return_to_room()
{
    constexpr int MOST_TRIES = 600, TRIES_FOR_ROOM = 20;
    forget();
    const Json start = service<NetworkManager>().last_match_start();
    const std::string id = text_in(start, "match_id"), code = text_in(start, "code");
    for (int tries = 0; !id.empty() && tries < MOST_TRIES; tries++) {
        co_await seconds(1, Pace::REAL);
        if (service<NavStack>().current_scene_path() != NavStack::MAIN_MENU_SCENE
            || !service<NetworkManager>().is_socket_connected())
            continue;
        if (co_await _has_won(id))
            co_return Notices::match_won();
        if (code.empty() || tries >= TRIES_FOR_ROOM)
            co_return;
        note(id);
        _return(tr("La partie a été interrompue : le salon est de nouveau ouvert."));
        co_return;
    }
}

Task<> WayBack::_return(std::string notice)
{
    const auto saved = user_folder().exists(SAVE_PATH) ? user_folder().read_json(SAVE_PATH) : std::nullopt;
    if (!saved)
        co_return;
    co_await next_frame(); // the home screen is shown first
    auto& network = service<NetworkManager>();
    constexpr int MOST_TRIES = 20; // a phone that was switched off needs a moment to find its network
    for (int tries = 0; !co_await network.ensure_online_ready_async() && tries < MOST_TRIES; tries++)
        co_await seconds(2, Pace::REAL);
    const auto plays_alone = [&network] { // an offline match, as there was no network
        const NavStack::BackState state = service<NavStack>().read_state();
        return (state.busy || state.match) && network.coming_match_id().empty();
    };
    while (saved->contains("seat") && plays_alone())
        co_await seconds(1, Pace::REAL);
    if (!network.is_socket_connected() || !network.coming_match_id().empty())
        co_return; // without a connection, the next start of the game tries again
    forget();
    if (network.get_user_id() != text_in(*saved, "user_id") || service<DeepLinkManager>().has_pending())
        co_return;
    if (saved->contains("seat")) {
        _return_to_seat(*saved);
        co_return;
    }
    if (service<NavStack>().current_scene_path() != NavStack::MAIN_MENU_SCENE
        || !(co_await network.join_match_by_id_async(text_in(*saved, "match_id"))).ok)
        co_return;
    PrivateLobbyScreen::pending_notice = std::move(notice);
    if (auto* notices = find_service<Notices>()) // the player is back in the room
        notices->withdraw(NetworkController::CONNECTION_LOST);
    MatchEntry::enter_lobby();
}

/// Returns the match's snapshot, or null if the seat is gone. Without a connection, it may still be there: tries again
/// until the back end replies or the player starts another match.
Task<Json> WayBack::_sit_down(Json saved)
{
    constexpr int MOST_TRIES = 20;
    auto& network = service<NetworkManager>();
    const std::string id = text_in(saved, "match_id");
    for (int tries = 0; tries < MOST_TRIES; tries++) {
        const Json snapshot = co_await network.return_to_match_async(
            id, OnlineMatchType::Kind(int32_in(saved, "kind")), text_in(saved, "event_id"));
        if (!snapshot.is_null() || network.is_join_refused())
            co_return snapshot;
        co_await seconds(2, Pace::REAL);
        // Another try would clear what belongs to the new match.
        const std::string coming = network.coming_match_id();
        if (service<NavStack>().read_state().match || (!coming.empty() && coming != id))
            break;
    }
    co_return Json();
}

/// Takes the player's seat before asking them, so that they can't lose it in the meantime.
Task<> WayBack::_return_to_seat(Json saved)
{
    auto& network = service<NetworkManager>();
    Json snapshot = co_await _sit_down(saved);
    if (!snapshot.is_null()) {
        _note_seat(); // the game may be closed again before the player answers
        while (co_await _question->ask(
                   "Ta partie t'attend !", "Ta place est gardée.", "Reprendre ma place", "Quitter la partie")
            != ConfirmModal::CONFIRMED)
            if (co_await _question->ask("Quitter la partie ?", "Tu ne pourras plus y revenir.", "Quitter")
                == ConfirmModal::CONFIRMED) {
                network.leave_match_async();
                co_return;
            }
        const auto sitting_down = _sit_down(saved); // the others have played on
        if (auto* notices = find_service<Notices>(); notices && !co_await within(1, sitting_down, Pace::REAL))
            notices->notify_local("Reconnexion…", "Ta place est gardée.", Notices::ERROR);
        snapshot = co_await ended(sitting_down) ? sitting_down.result() : Json();
        if (snapshot.is_null() && network.coming_match_id() == text_in(saved, "match_id"))
            network.leave_match_async(); // the match has ended in the meantime
    }
    // After an hour, the player no longer needs to hear about that match.
    constexpr std::int64_t NEWS = 3600'000;
    if (!snapshot.is_null())
        MatchEntry::enter_match_again(snapshot);
    else if (tree().clock().unix_milliseconds() - int_in(saved, "began_at_ms") < NEWS)
        co_await _has_won(text_in(saved, "match_id")) ? Notices::match_won()
                                                      : Notices::match_lost("La partie a continué sans toi.");
}
