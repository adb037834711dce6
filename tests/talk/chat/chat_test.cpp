/*
 * Feeds the chat manager with the events a server would send and compares the signals it emits, in
 * their order. The fixture writes each signal into one string, and heard() returns that string and
 * empties it, so a check covers only what happened since the previous one. The tests follow the
 * history, the unread count, muting and the closing of the chat.
 */
#include "game/connections/friends/social_manager.h"
#include "game/connections/online/remote_config.h"
#include "game/ludo/match/game_setup.h"
#include "game/talk/chat/game_chat_manager.h"
#include "game/talk/chat/open.h"
#include "tests/connections/online/online_game.h"

namespace {

/// The chat, and a record of all its signals.
struct Chat : OnlineGame {
    Chat()
    {
        tree.provide_service<BackendTransport>(*manager);
        tree.start_service<GameSetup>();
        tree.start_service<RemoteConfig>();
        tree.start_service<SocialManager>();
        open_chat(tree);
        chat = &service<GameChatManager>();
        // A message is recorded as "+" and its id, and the other signals as short words. " unread
        // 1+1" thus means that the count rose to 1 before message "1" was announced.
        chat->message_received.connect([this](const GameChatMessage& message) { signals += "+" + message.message_id; });
        chat->history_reset.connect([this] { signals += " reset"; });
        chat->unread_changed.connect([this](int count) { signals += " unread " + std::to_string(count); });
        chat->read_only_changed.connect([this](bool is_closed) { signals += is_closed ? " closed" : " open"; });
        chat->emote_received.connect(
            [this](int seat, const std::string& emote) { signals += std::to_string(seat) + emote; });
        chat->panel_visibility_changed.connect([this](bool is_shown) { signals += is_shown ? " shown" : " hidden"; });
    }
    static Json message(const std::string& id, const std::string& sender = "naim")
    {
        return {{"messageId", id}, {"senderId", sender}, {"kind", "text"}, {"text", "Coucou"}};
    }
    void hear(const Json& message) { events.net_game_chat_message.emit(message); }
    std::string heard() { return std::exchange(signals, ""); }

    GameChatManager* chat;
    std::string signals;
};

}

TEST(GameChat, StoresMessagesOnceAndCountsUnreadOnes)
{
    Chat game;
    game.hear(game.message("1"));
    game.hear(game.message("1"));
    // A message without an id can't be told apart from a repeated one, so it is dropped, just like
    // the second "1".
    game.hear(Json{{"senderId", "naim"}});
    EXPECT_EQ(game.heard(), " unread 1+1");
    game.hear({{"messageId", "2"}, {"senderId", "naim"}, {"kind", "emote"}, {"id", "👏"}, {"seat", 2}});
    // Reads as unread count 2, message "2", then the emote of seat 2.
    EXPECT_EQ(game.heard(), " unread 2+22👏");
    game.chat->toggle_panel();
    EXPECT_EQ(game.heard(), " unread 0 shown");
    game.hear(game.message("3"));
    EXPECT_EQ(game.heard(), "+3");
    // With 70 messages and room for 60, the ten oldest are dropped and the history starts at "11".
    for (int i = 4; i <= 70; i++)
        game.hear(game.message(std::to_string(i)));
    EXPECT_EQ(game.chat->get_messages().size(), GameChatManager::HISTORY_MAX);
    EXPECT_EQ(game.chat->get_messages()[0].message_id, "11");
}

TEST(GameChat, MessagesAndMutesBelongToOneMatch)
{
    Chat game;
    game.manager->match_id = "a";
    game.hear(game.message("1"));
    game.hear(game.message("2", "ines"));
    game.heard();
    // Sends the history as after a reconnection. The 7 is not a message and must be skipped
    // without losing its neighbours.
    const auto come_back = [&] {
        game.events.net_game_chat_history.emit(Json{game.message("1"), 7, game.message("2", "ines")}, false);
        return game.chat->get_messages().size();
    };
    EXPECT_EQ(come_back(), 2u);
    EXPECT_EQ(game.heard(), " unread 0 reset open");
    game.chat->mute_player("naim");
    // Muting also removes the messages already stored, so the list has to be rebuilt.
    EXPECT_EQ(game.heard(), " reset");
    game.hear(game.message("3"));
    EXPECT_EQ(game.heard(), "");
    EXPECT_EQ(come_back(), 1u) << "players stay muted for the whole match, also after a reconnection";
    // Another match id ends the mute, so both messages count again.
    game.manager->match_id = "b";
    EXPECT_EQ(come_back(), 2u);

    game.heard();
    game.events.net_game_over.emit(Seats{});
    // A repeated end of the match must not announce the closing twice.
    game.events.net_game_over.emit(Seats{});
    EXPECT_EQ(game.heard(), " closed");
    EXPECT_EQ(game.chat->map_error("chat_read_only"), "La partie est terminée — le chat est en lecture seule.");
    EXPECT_EQ(game.chat->map_error("chat_new"), "Message non envoyé.");
    // Another player must not see the previous one's chat, so this empties the history, reopens
    // the chat and hides the panel.
    game.manager->player_changed.emit();
    EXPECT_EQ(game.heard(), " reset unread 0 open hidden");
    EXPECT_TRUE(game.chat->get_messages().empty());
}
