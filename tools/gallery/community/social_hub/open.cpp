/*
 * Registers the scenes of the social hub, with a Company node as the scene itself. Company signs
 * the player up, then creates acquaintances whose number decides how they relate to the player:
 * friend, request, group, messages or game invitation. Once the player is online it either shows a
 * player card on itself or moves on to the hub, where a handler connected beforehand presses the
 * wanted tab. Acquaintance holds a token, so that calls can be made in the name of any of these
 * players.
 */
#include "tools/gallery/community/social_hub/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/ui/layer.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/text_field.h"
#include "game/community/people/add_friend_modal.h"
#include "game/community/people/player_card_modal.h"
#include "game/community/social_hub/social_hub_screen.h"
#include "game/connections/friends/social_manager.h"
#include "game/connections/invitations/game_invitation_modal.h"
#include "game/connections/online/session/inside_network.h"
#include "game/connections/online/session/network_manager.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/ludo/match/game_setup.h"
#include "server/accounts/accounts.h"
#include "server/base/deaf_wire.h"
#include "server/friends/friends.h"
#include "server/matches/matches.h"
#include "tools/gallery/community/social_hub/friend_faces.h"

namespace {

/// A signed-in player who can call the back end.
struct Acquaintance {
    // Calls the back end as this player. The callback writes to a local variable, so the reply has
    // to come before take returns; text that is not JSON gives an empty Json.
    Json ask(const char* call, const Json& with) const
    {
        Json answer;
        back_end->calls.take({.name = call, .text = with.dump(), .token = token},
            [&](int, const std::string& text) { answer = parse_json(text).value_or(Json()); });
        return answer;
    }
    // The order of the fields matters, as players are built by position from back end, id and
    // token.
    BackEnd* back_end;
    std::string id, token;
};

/// Signs the player in, adds `count` friends, and opens a tab of the hub.
class Company final : public Node {
public:
    // TAB shows a tab of the hub, FINDING also runs a search for players there, and CARD never
    // goes to the hub.
    enum Look { TAB, FINDING, CARD };
    Company(int count, int tab, Look look = TAB) : _count(count), _tab(tab), _look(look) { }

private:
    void ready() override { _gather(); }
    Task<> _gather();
    Acquaintance _meet(int number);
    void _befriend(const Acquaintance& other, int number);

    const int _count, _tab;
    const Look _look;
    BackEnd* _back_end = nullptr;
    Acquaintance _me;
};

}

static constexpr std::pair<const char*, const char*> PEOPLE[] = {{"LeRoiDuDoubleSix_972", "MQ"},
    {"Grand-mère Françoise", "FR"}, {"Tonton Ousmane", "SN"}, {"Zoé", "CA"}, {"Jean-Baptiste M.", "CH"}, {"Awa", "CI"},
    {"Éloïse", "FR"}, {"Papi Gérard", "BE"}, {"Maïmouna", "ML"}, {"Nguyễn Minh Khai", "VN"}, {"Ti-Jean", "HT"},
    {"Yacine", "DZ"}};

// Names repeat after twelve people, so number 12 is LeRoiDuDoubleSix_972 again, but the address
// uses the number itself and keeps the accounts apart. A number may therefore be used only once
// per scene.
Acquaintance Company::_meet(int number)
{
    const auto [name, country] = PEOPLE[std::size_t(number) % std::size(PEOPLE)];
    auto& accounts = _back_end->part<Accounts>();
    const std::string id = accounts.create({"email", fmt::format("{}@example.com", number)});
    accounts.rename(id, name);
    const Acquaintance player{_back_end, id, text_in(accounts.open_session(id), "token")};
    player.ask("update_account", {{"location", country}});
    return player;
}

// The number picks the case. 1 and 2 stay open requests; 0 and 3 to 9 become friends who each
// create a group; from 10 on they are friends who only send a message.
void Company::_befriend(const Acquaintance& other, int number)
{
    auto& friends = _back_end->part<Friends>();
    friends.add(other.id, _me.id);
    const bool only_asks = number == 1 || number == 2;
    if (only_asks)
        return;
    friends.add(_me.id, other.id);
    const Json created = number < 10 ? other.ask("rpc_create_group",
                                           {{"name", number % 2 ? "Les cousins" : "Soirée du dimanche à la maison"},
                                               {"avatar", number % 2 ? "🎲" : "🏆"}, {"user_ids", {_me.id}}})
                                     : Json();
    // Number 3's group is left as an open invitation. The others are joined, and 4, 5, 7 and 8
    // also write there, while 0, 6 and 9 leave their groups without a message.
    if (const std::string group = text_in(created, "group_id"); !group.empty() && number != 3) {
        _me.ask("rpc_respond_group_invitation", {{"group_id", group}, {"accept", true}});
        if (number % 3)
            other.ask(
                "rpc_group_send_message", {{"group_id", group}, {"text", "On joue ce soir ?"}, {"reference", "1"}});
    }
    other.ask("rpc_dm_send_message", {{"user_id", _me.id}, {"text", "Coucou ! Tu viens jouer ?"}, {"reference", "2"}});
    // The player answers 0, 3, 6 and 9, so other conversations end with the friend's message.
    if (number % 3 == 0 && number < 10)
        _me.ask("rpc_dm_send_message", {{"user_id", other.id}, {"text", "J'arrive."}, {"reference", "3"}});
}

/// Lets the host open a room, wait there and invite the player.
static void _invite(const Acquaintance& host, const std::string& player_id)
{
    const std::string id = text_in(host.ask("rpc_create_private_match", {{"size", 4}}), "matchId");
    auto& matches = host.back_end->part<Matches>();
    // The host has no window, so a line with a DeafWire serves as his connection. He is in the
    // room before the invitation goes out.
    matches.join(host.back_end->lines.open({host.id, "his"}, std::make_shared<DeafWire>()), *matches.find(id));
    host.ask("rpc_create_game_invitation", {{"receiver_id", player_id}, {"match_id", id}});
}

static Task<> _show(SocialHubScreen* hub, int tab, bool finds)
{
    // The scene has only just changed, so the tabs are looked up one frame later.
    co_await next_frame();
    hub->find<SegmentedTabs>("Tabs")->find<Button>(fmt::format("Tab{}", tab))->press();
    if (!finds)
        co_return;
    auto& modal = *hub->find<AddFriendModal>("AddFriendModal");
    modal.open();
    // Takes the same way as a person would: fill in the field, then press the button.
    modal.find<TextField>("QueryEdit")->set_text("le");
    modal.primary_button()->press();
}

static void _show_card(Node& screen, const Acquaintance& other)
{
    // The card is opened by seat, so an online match with the other player at seat 2 is set up
    // first. The display name is fixed and fits only PEOPLE[0], whom _meet(0) creates.
    service<GameSetup>().mode = GameSetup::ONLINE;
    service<NetworkManager>().set_match_start({{"seatOfUser", {{other.id, 2}}},
        {"displayNames", {{"2", "LeRoiDuDoubleSix_972"}}}, {"friendable", {{"2", true}}}});
    screen.add<Layer>(NavStack::LAYER).add<PlayerCardModal>().open_for_seat(2);
}

Task<> Company::_gather()
{
    auto* inside = find_service<InsideNetwork>();
    if (!inside)
        co_return;
    _back_end = &inside->back_end();
    auto& network = service<NetworkManager>();
    tree().provide_service<ProfilePictures>(tree().start_service<FriendFaces>());
    co_await network.signup_email_async("mai@example.com", "12345678");
    co_await network.set_display_name_async("Maïmouna D.");
    // The network manager keeps its own session, so a second one is opened to get a token for
    // direct calls. _befriend needs both the id and the token.
    _me = {_back_end, network.get_user_id(),
        text_in(_back_end->part<Accounts>().open_session(network.get_user_id()), "token")};
    // Without friends there is no club either, so the scenes with 0 show an empty hub.
    if (_count > 0)
        _me.ask("rpc_club_create", {{"tag", "LION"}, {"name", "Les Lions de Lomé"}, {"mode", "open"}});
    for (int i = 0; i < _count; i++) {
        const Acquaintance other = _meet(i);
        _befriend(other, i);
        // Needs at least eight friends, so "friends_1" gets no invitation while "friends_100" gets
        // one from Papi Gérard.
        if (i == 7)
            _invite(other, _me.id);
    }
    // 36 % 12 is 0, so this is one more LeRoiDuDoubleSix_972 who, unlike 0, 12 and 24, is not a
    // friend. The search for "le" can thus meet both friends and a stranger.
    if (_look == FINDING)
        _meet(36);
    co_await seconds(1); // lets the call limit recover
    co_await network.ensure_online_ready_async();
    // Leaves time for the invitation's window to appear, since the loop below closes only those
    // that already exist.
    co_await seconds(0.5);
    for (GameInvitationModal* invitation : tree().root().all<GameInvitationModal>())
        invitation->close(); // it would cover the screen, which shows the invitation, too
    if (_look == CARD)
        co_return _show_card(*this, _meet(0));
    // Copies for the handler: it runs when the hub has replaced this scene, so it must not touch
    // the members. It is connected before the reset, or it would miss the change.
    const int tab = _tab;
    const bool finds = _look == FINDING;
    tree().scene_changed.connect([tab, finds] {
        if (auto* hub = dynamic_cast<SocialHubScreen*>(Tree::current().current_scene()))
            _show(hub, tab, finds);
    });
    service<NavStack>().reset(std::string(SocialHubScreen::SCENE));
}

void open_gallery_social_hub(Tree&)
{
    const auto add = [](std::string name, int count, int tab, Company::Look look = Company::TAB) {
        scenes::add("scenes/test/" + name, [=] { return std::make_unique<Company>(count, tab, look); });
    };
    for (const int count : {0, 1, 100, 200}) {
        add(fmt::format("friends_{}", count), count, SocialHubScreen::AMIS);
        add(fmt::format("hub_groups_{}", count), count, SocialHubScreen::GROUPES);
        add(fmt::format("hub_messages_{}", count), count, SocialHubScreen::MESSAGES);
    }
    add("found_players", 30, SocialHubScreen::AMIS, Company::FINDING);
    add("player_card", 0, 0, Company::CARD);
    add_row_samples();
}
