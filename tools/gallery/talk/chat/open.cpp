/*
 * Registers three scenes for the match chat: with messages, with messages after the match, and
 * without any. Each scene is an empty node that holds the online HUD scene and a Talk node, which
 * starts by itself as soon as it is ready. Talk signs in, waits a moment, sends a history through
 * GameEvents and then opens the panel through GameChatManager. The two flags given to _add()
 * decide what that history holds and whether the match counts as over.
 */
#include "tools/gallery/talk/chat/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/connections/online/session/network_manager.h"
#include "game/ludo/match/game_events.h"
#include "game/talk/chat/game_chat_manager.h"

namespace {

/// Fills the match chat with messages of the other players and opens it.
class Talk : public Node {
public:
    Talk(bool has_messages, bool is_over) : _has_messages(has_messages), _is_over(is_over) { }

private:
    void ready() override { _begin(); }
    Task<> _begin()
    {
        // The sign-in comes before _messages(), which reads the player's own user ID to mark some
        // lines as sent by the player.
        co_await service<NetworkManager>().ensure_authenticated_async();
        co_await seconds(2.5);
        service<GameEvents>().net_game_chat_history.emit(_has_messages ? _messages() : Json::array(), _is_over);
        service<GameChatManager>().set_panel_open(true);
    }

    static Json _messages();

    const bool _has_messages, _is_over;
};

}

Json Talk::_messages()
{
    Json messages = Json::array();
    // The lines below keep only a pointer into this string, so it must live until the loop has
    // ended.
    const std::string me = service<NetworkManager>().get_user_id();
    struct Line {
        const char *sender, *name;
        int seat;
        const char *kind, *id, *text;
    };
    // The size before each insertion gives both the ID and the time: the first message gets ID "1"
    // at the base time, the third gets ID "3" and is 40 seconds later.
    for (const Line& line : {Line{"1", "Grand-père Marcel", 1, "text", "", "Bonjour tout le monde !"},
             {"1", "Grand-père Marcel", 1, "text", "",
                 "Je vous préviens : cette fois, j'ai mis mes lunettes et je ne laisse passer personne devant ma "
                 "porte."},
             {"2", "Inès", 2, "quick", "haha", "Haha !"}, {me.c_str(), "Éloïse", 0, "text", "", "On verra 😏"},
             {"3", "LeRoiDuDoubleSix_972", 3, "emote", "🔥", ""}, {"2", "Inès", 2, "quick", "my_turn", "À mon tour !"},
             {me.c_str(), "Éloïse", 0, "emote", "😂", ""}})
        messages.push_back({{"messageId", std::to_string(messages.size() + 1)}, {"senderId", line.sender},
            {"displayName", line.name}, {"seat", line.seat}, {"kind", line.kind}, {"id", line.id}, {"text", line.text},
            {"createdAtMs", 1'700'000'000'000 + std::int64_t(messages.size()) * 20'000}});
    return messages;
}

static void _add(const char* name, bool has_messages, bool is_over)
{
    // The flags are captured by value, as the scene is built after this function has returned.
    scenes::add(name, [has_messages, is_over] {
        auto scene = std::make_unique<Node>();
        scene->add_child(scenes::build("scenes/test/hud_online"));
        scene->add<Talk>(has_messages, is_over);
        return scene;
    });
}

void open_gallery_chat(Tree&)
{
    _add("scenes/test/match_chat", true, false);
    _add("scenes/test/match_chat_over", true, true);
    _add("scenes/test/match_chat_empty", false, false);
}
