/*
 * Fills a new account's inbox on the inside back end and then shows either the inbox or the home
 * screen. Inbox does this in a coroutine started by ready(): it signs up, sends and ages the
 * notifications, goes online and replaces itself through NavStack. Over the home screen, _notify()
 * sends two more, which arrive while the player is looking.
 */
#include "tools/gallery/connections/notifications/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/connections/notifications/notification_center_screen.h"
#include "game/connections/notifications/notification_manager.h"
#include "game/connections/online/session/inside_network.h"
#include "game/connections/online/session/network_manager.h"
#include "game/interface/navigation/nav_stack.h"
#include "server/accounts/accounts.h"
#include "server/notifications/notifications.h"

namespace {

/// Signs the player in, sends `count` notifications, and opens a screen.
class Inbox final : public Node {
public:
    Inbox(int count, std::string_view scene) : _count(count), _scene(scene) { }

private:
    void ready() override { _fill(); }
    Task<> _fill();

    const int _count;
    const std::string _scene;
};

}

// Picks one of seven samples in turn, so number 7 gives the friend request of number 0 again.
// `number` must not be negative, as it is cast to an unsigned type.
static Notification _sample(int number)
{
    using enum NotificationCode;
    const auto by = [](const char* name, const char* body = "", const char* action = "",
                        const char* category = "SYSTEM") {
        Json content{{"actorName", name}, {"body", body}, {"category", category}};
        // Without an action the key is left out altogether, rather than set to an empty text.
        if (*action)
            content["actionType"] = action;
        return content;
    };
    const Notification samples[] = {
        {FRIEND_REQUEST, "LeRoiDuDoubleSix_972 t'a envoyé une demande d'ami", by("LeRoiDuDoubleSix_972")},
        {PRIVATE_MESSAGE, "Papi Gérard",
            by("Papi Gérard", "Tu viens jouer ce soir ? On est déjà trois et Mamie apporte la tarte.",
                "OPEN_CONVERSATION", "MESSAGES")},
        {REWARD, "Ton coffre est prêt", by("", "", "OPEN_REWARD")},
        {GROUP_INVITATION, "Awa t'invite dans « Les cousins »", by("Awa", "", "OPEN_GROUP")},
        {GAME_INVITATION, "Tonton Ousmane t'invite à jouer", by("Tonton Ousmane", "", "OPEN_GAME_INVITATION")},
        {FRIEND_REQUEST_ACCEPTED, "Éloïse a accepté ta demande d'ami", by("Éloïse")},
        {SYSTEM, "Le serveur se repose cette nuit", by("", "De 3 h à 4 h, on ne peut pas jouer en ligne.")},
    };
    return samples[std::size_t(number) % std::size(samples)];
}

static Task<> _notify(NetworkManager* network)
{
    // Gives the home screen time to open first. The two samples aren't marked quiet, unlike those
    // that fill the inbox.
    co_await seconds(0.8);
    auto& back_end = service<InsideNetwork>().back_end();
    for (int i = 0; i < 2; i++)
        back_end.part<Notifications>().send(network->get_user_id(), _sample(i));
}

Task<> Inbox::_fill()
{
    constexpr std::int64_t HOUR = 3'600'000;
    auto* inside = find_service<InsideNetwork>();
    // Without an inside network there is no back end to fill, so the scene stays empty.
    if (!inside)
        co_return;
    auto& network = service<NetworkManager>();
    // Comes before the sending, since the notifications go to the id of the account that is signed
    // in.
    co_await network.signup_email_async("mai@example.com", "12345678");
    BackEnd& back_end = inside->back_end();
    auto& notifications = back_end.part<Notifications>();
    for (int i = 0; i < _count; i++) {
        Notification sample = _sample(i);
        sample.is_quiet = true;
        notifications.send(network.get_user_id(), sample);
        // Spreads the notifications over time. The statement has no condition, so each round moves
        // every row in the table back by five hours, including those sent before. After three
        // rounds the first is 15 hours old, the second 10 and the third 5.
        back_end.database.run("UPDATE notifications SET created_at_ms = created_at_ms - $1", 5 * HOUR);
    }
    // Goes online only when the inbox has been filled, so the older notifications are already
    // stored by then.
    co_await network.ensure_online_ready_async();
    service<NavStack>().reset(_scene, {std::string(NavStack::MAIN_MENU_SCENE)});
    // Not awaited: _notify() is a free function that holds only the network manager, so it can go
    // on without this node after reset() has replaced the scene.
    if (_scene == NavStack::MAIN_MENU_SCENE)
        _notify(&network);
}

void open_gallery_notifications(Tree&)
{
    for (const int count : {0, 1, 200, 5000})
        scenes::add(fmt::format("scenes/test/inbox_{}", count),
            [count] { return std::make_unique<Inbox>(count, NotificationCenterScreen::SCENE); });
    scenes::add("scenes/test/notices", [] { return std::make_unique<Inbox>(3, NavStack::MAIN_MENU_SCENE); });
}
