/*
 * Registers the gallery's lobby scenes. Opening one adds a Party under the tree's root, whose
 * coroutine signs the player up, creates three guests in the gallery's own back end, and then
 * opens, joins or finds a match. The player acts through NetworkManager, while guests call the
 * back end directly: first with a token, then over a line of their own. Friendships come before
 * the match, and chat comes last, since a guest can only speak in a match it has entered.
 */
#include "engine/base/text.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/ui/control.h"
#include "game/community/lobby/create_private_game_screen.h"
#include "game/connections/friends/social_manager.h"
#include "game/connections/online/matches/match_entry.h"
#include "game/connections/online/session/inside_network.h"
#include "game/connections/online/session/network_manager.h"
#include "server/base/deaf_wire.h"
#include "server/matches/matches.h"
#include "tools/gallery/community/faces/choose_face.h"
#include "tools/gallery/community/lobby/open.h"

namespace {

/// A friend's game, as far as other players notice it.
class Guest {
public:
    Guest(BackEnd& back_end, const char* name, const char* country, const std::string& friend_id) : _back_end(back_end)
    {
        const Json session = _call("sign_in_email",
            {{"email", std::to_string(text_length(name)) + "@example.com"}, {"password", "12345678"},
                {"create", true}});
        const std::string token = text_in(session, "token");
        id = text_in(session, "user_id");
        _call("add_friends", {{"ids", {friend_id}}}, token);
        _call("update_account", {{"display_name", name}}, token);
        _call("update_account", {{"location", country}}, token);
        _call("rpc_looks_wear", {{"place", "identity_2"}, {"item", "id_title_dimanche"}}, token);
        _call("rpc_looks_wear", {{"place", "identity_1"}, {"item", "id_badge_pion"}}, token);
        // From here on _call sends over the line and ignores its token, so everything that needs
        // the token comes earlier.
        _line = back_end.lines.open(*back_end.part<Authenticator>().identify(token), std::make_shared<DeafWire>());
    }
    void enter(const std::string& match_id)
    {
        _match_id = match_id;
        _call("join_match", {{"match_id", match_id}});
    }
    // The message travels as a string inside the outer JSON, so it is dumped here and then once
    // more as part of the call.
    void say(const Json& message)
    {
        _call(
            "match_send", {{"match_id", _match_id}, {"op_code", int(MatchOp::INTENT_CHAT)}, {"data", message.dump()}});
    }

    std::string id;

private:
    Json _call(const char* name, const Json& with, const std::string& token = "")
    {
        // Filled by reference from the callback, so the reply has to come before take returns.
        // Over the line nothing is handed back and the result stays an empty Json.
        Json answer;
        if (_line)
            _back_end.calls.take_frame(*_line, Json{{"call", name}, {"with", with}}.dump());
        else
            _back_end.calls.take({.name = name, .text = with.dump(), .token = token},
                [&](int, const std::string& text) { answer = parse_json(text).value_or(Json()); });
        return answer;
    }

    BackEnd& _back_end;
    Weak<Line> _line;
    std::string _match_id;
};

/// Opens a private room, shows it and lets people join.
class Party final : public Node {
public:
    enum Kind { OWN, FOREIGN, QUICK, CALL };
    Party(Kind kind, int people) : _kind(kind), _people(people) { }

private:
    void ready() override { _meet(); }
    Task<> _meet()
    {
        auto* inside = find_service<InsideNetwork>();
        if (!inside)
            co_return;
        auto& network = service<NetworkManager>();
        co_await network.signup_email_async("zoe@example.com", "12345678");
        co_await network.set_display_name_async("Zoé");
        BackEnd& back_end = inside->back_end();
        // The face is chosen in the back end, behind the client's back, so the account is fetched
        // again afterwards.
        choose_face(back_end, network.get_user_id(), 14);
        co_await network.fetch_account_async();
        for (const auto& [name, country, face] :
            {std::tuple("Naïm", "FR", 11), {"Mamie Lou", "BE", 3}, {"Théodore-Alexandre", "CA", 32}}) {
            _guests.push_back(std::make_unique<Guest>(back_end, name, country, network.get_user_id()));
            choose_face(back_end, _guests.back()->id, face);
        }
        co_await network.ensure_online_ready_async(); // late, to avoid a notice about each new friend
        for (const auto& guest : _guests)
            co_await service<SocialManager>().send_friend_request_async(guest->id);
        if (_kind == CALL)
            co_return service<NavStack>().reset(std::string(CreatePrivateGameScreen::SCENE));
        if (_kind == FOREIGN) {
            // The back end opens this room without the player. The first guest goes in before the
            // player joins by code.
            const auto room =
                back_end.part<Matches>().open_room({.kind = OnlineMatch::Kind::PRIVATE, .size = 4, .fills_up = false});
            _guests[0]->enter(room.match->id);
            co_await network.join_match_by_code_async(room.code);
        } else if (_kind == QUICK)
            co_await network.find_quick_match_async(4);
        else
            co_await network.create_private_match_async(4);
        // Set before the guests enter, because in "lobby_4" they take the last of the four places.
        if (_kind != QUICK)
            network.send_lobby_auto_start(false);
        MatchEntry::enter_lobby();
        // In a foreign room guest 0 is already inside, so the loop starts at 1: with three people
        // only guest 1 is added to guest 0 and the player. `_people` counts the player, and three
        // guests allow four at most.
        for (int i = _kind == FOREIGN; i < _people - 1; i++) {
            co_await seconds(0.2);
            _guests[std::size_t(i)]->enter(network.match_id);
        }
        // Alone in the room, there is no guest who has entered and could write.
        if (_people < 2)
            co_return;
        _guests[0]->say({{"kind", "text"}, {"text", "Coucou ! On attend Papi ?"}});
        network.send_game_chat_text("Oui, il arrive");
        _guests[0]->say({{"kind", "emote"}, {"id", "👏"}});
    }

    const Kind _kind;
    const int _people;
    std::vector<std::unique_ptr<Guest>> _guests;
};

}

void open_gallery_lobby(Tree& tree)
{
    const auto add = [&tree](const char* path, Party::Kind kind, int people) {
        scenes::add(path, [&tree, kind, people] {
            // The Party hangs under the root and not under the returned Control, so its coroutine
            // does not depend on that placeholder.
            tree.root().add<Party>(kind, people);
            return std::make_unique<Control>();
        });
    };
    add("scenes/test/lobby_1", Party::OWN, 1);
    add("scenes/test/lobby_2", Party::OWN, 2);
    add("scenes/test/lobby_3", Party::OWN, 3);
    add("scenes/test/lobby_4", Party::OWN, 4);
    add("scenes/test/lobby_guest", Party::FOREIGN, 3);
    add("scenes/test/lobby_quick", Party::QUICK, 2);
    add("scenes/test/lobby_call", Party::CALL, 1);
}
