/*
 * Turns the action name of a notification into a screen and goes there. Both public methods look
 * the action up in the same way, so an action whose screen isn't open counts as unknown in both.
 * Opening replaces the navigation stack instead of adding to it.
 */
#include "game/connections/notifications/notification_router.h"
#include "engine/scene/tree.h"
#include "game/connections/online/matches/match_entry.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/nav_stack.h"

namespace {

struct NotificationRoute {
    std::string_view action, scene;
    bool is_below_hub = false;
};

}

static constexpr NotificationRoute NOWHERE;

static const NotificationRoute& _route_of(std::string_view action)
{
    static constexpr NotificationRoute ROUTES[] = {
        {"OPEN_FRIEND_REQUESTS", SocialHubDoor::SCENE},
        {"OPEN_PROFILE", ProfileDoor::SCENE},
        {"OPEN_REWARD", MissionsDoor::SCENE},
        {"OPEN_GAME_INVITATION", SocialHubDoor::SCENE},
        {"OPEN_LOBBY", MatchEntry::LOBBY_SCENE},
        {"OPEN_GROUP", GroupsDoor::SCENE, true},
        {"OPEN_CLUB", ClubDoor::SCENE, true},
        {"OPEN_CONVERSATION", MessagesDoor::SCENE, true},
    };
    const auto found = std::ranges::find(ROUTES, action, &NotificationRoute::action);
    // Both results are static objects, so the returned reference stays valid.
    return found != std::end(ROUTES) && is_open(found->scene) ? *found : NOWHERE;
}

bool NotificationRouter::can_open(const std::string& action)
{
    return !_route_of(action).scene.empty();
}

bool NotificationRouter::open(const std::string& action, const Json& data)
{
    const NotificationRoute* route = &_route_of(action);
    if (route->scene == ProfileDoor::SCENE) {
        // Without a user id there is no profile to show, so the friend requests open instead, if
        // their screen is open.
        ProfileDoor::pending_user_id = text_in(data, "user_id");
        if (ProfileDoor::pending_user_id.empty())
            route = &_route_of("OPEN_FRIEND_REQUESTS");
    }
    if (route->scene.empty())
        return false;
    // Listed from the bottom up: OPEN_GROUP leaves the main menu and then the hub beneath the
    // group screen.
    std::vector<std::string> beneath{std::string(NavStack::MAIN_MENU_SCENE)};
    if (route->is_below_hub)
        beneath.emplace_back(SocialHubDoor::SCENE);
    service<NavStack>().reset(std::string(route->scene), beneath);
    return true;
}
