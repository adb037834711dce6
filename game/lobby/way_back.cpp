/*
 * Notes in a file which match the player is in, and takes him back to it when this node next
 * becomes ready. `_return` rejoins only if the same user is online and still idle on the main
 * menu. A change of player discards the note.
 */
#include "game/lobby/way_back.h"
#include "engine/files/folder.h"
#include "engine/scene/tree.h"
#include "game/lobby/deep_link_manager.h"
#include "game/online/matches/match_entry.h"
#include "game/online/session/network_manager.h"

void WayBack::ready()
{
    service<NetworkManager>().player_changed.connect(this, &WayBack::forget);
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

Task<> WayBack::_return()
{
    const auto noted = user_folder().exists(SAVE_PATH) ? user_folder().read_json(SAVE_PATH) : std::nullopt;
    if (!noted)
        co_return;
    // Removed before the attempt, so that a match that can't be joined isn't tried again at each
    // start.
    forget();
    co_await next_frame(); // with the home screen
    auto& network = service<NetworkManager>();
    const bool is_online =
        co_await network.ensure_online_ready_async() && network.get_user_id() == text_in(*noted, "user_id");
    // Checked after the wait for the network, during which the player may have gone elsewhere or
    // opened an invitation.
    const bool is_free = service<NavStack>().current_scene_path() == NavStack::MAIN_MENU_SCENE
        && network.coming_match_id().empty() && !service<DeepLinkManager>().has_pending();
    if (!is_online || !is_free || !(co_await network.join_match_by_id_async(text_in(*noted, "match_id"))).ok)
        co_return;
    network.private_match_code = text_in(*noted, "code");
    MatchEntry::enter_lobby();
}
