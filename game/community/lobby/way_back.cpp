#include "game/community/lobby/way_back.h"
#include "engine/base/translation.h"
#include "engine/files/folder.h"
#include "engine/scene/tree.h"
#include "game/community/lobby/deep_link_manager.h"
#include "game/community/lobby/private_lobby_screen.h"
#include "game/connections/online/matches/match_entry.h"
#include "game/connections/online/session/network_manager.h"
#include "game/ludo/match/game_events.h"

void WayBack::ready()
{
    service<NetworkManager>().player_changed.connect(this, &WayBack::forget);
    service<GameEvents>().connection_lost.connect(this, &WayBack::_meet_again);
    _return();
}

void WayBack::note(const std::string& match_id, const std::string& code)
{
    user_folder().write_json(
        SAVE_PATH, {{"user_id", service<NetworkManager>().get_user_id()}, {"match_id", match_id}, {"code", code}});
}

void WayBack::forget()
{
    if (user_folder().exists(SAVE_PATH))
        user_folder().remove(SAVE_PATH);
}

/// He has lost his match, and is on his way home. If only his own line has ended, the others play on, and he stays
/// there.
Task<> WayBack::_meet_again()
{
    constexpr int MOST_TRIES = 20;
    const Json start = service<NetworkManager>().last_match_start();
    const std::string id = text_in(start, "match_id"), code = text_in(start, "code");
    for (int tries = 0; !code.empty() && tries < MOST_TRIES; tries++) {
        co_await seconds(1, Pace::REAL);
        if (service<NavStack>().current_scene_path() != NavStack::MAIN_MENU_SCENE
            || !service<NetworkManager>().is_socket_connected())
            continue;
        note(id, code);
        _return(tr("La partie a été interrompue : le salon est de nouveau ouvert."));
        co_return;
    }
}

Task<> WayBack::_return(std::string notice)
{
    const auto noted = user_folder().exists(SAVE_PATH) ? user_folder().read_json(SAVE_PATH) : std::nullopt;
    if (!noted)
        co_return;
    forget();
    co_await next_frame(); // with the home screen
    auto& network = service<NetworkManager>();
    const bool is_online =
        co_await network.ensure_online_ready_async() && network.get_user_id() == text_in(*noted, "user_id");
    const bool is_free = service<NavStack>().current_scene_path() == NavStack::MAIN_MENU_SCENE
        && network.coming_match_id().empty() && !service<DeepLinkManager>().has_pending();
    if (!is_online || !is_free || !(co_await network.join_match_by_id_async(text_in(*noted, "match_id"))).ok)
        co_return;
    network.private_match_code = text_in(*noted, "code");
    PrivateLobbyScreen::pending_notice = std::move(notice);
    MatchEntry::enter_lobby();
}
