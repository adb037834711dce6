/*
 * Measures the chat screen with a conversation of 100,000 messages, with the game and its back end
 * in one process. BenchChat signs a player up, creates a friend directly in the back end and
 * writes the conversation into the database. One measurement opens and leaves the screen, so its
 * messages come from there. The other replaces them with made-up ones of varied length, then
 * scrolls while further ones arrive.
 */
#include "engine/scene/worker.h"
#include "engine/ui/widgets/scroll_view.h"
#include "game/community/social_hub/dm_chat_screen.h"
#include "game/community/social_hub/open.h"
#include "game/connections/friends/open.h"
#include "game/connections/notifications/open.h"
#include "game/connections/online/open.h"
#include "game/connections/online/session/inside_network.h"
#include "game/connections/online/session/network_manager.h"
#include "game/interface/navigation/open.h"
#include "game/interface/settings_screen/open.h"
#include "game/talk/messages/open.h"
#include "server/accounts/accounts.h"
#include "server/friends/friends.h"
#include "server/messages/messages.h"
#include "tools/bench/bench.h"
#include "tools/bench/seen_match.h"

static constexpr int MESSAGES = 100'000;

namespace {

/// Two friends who have written to each other for years.
struct BenchChat : SeenMatch {
    std::string friend_id;

    // The player must be signed up and online before the back end is used, since the friendship
    // and the channel need the player's id.
    BenchChat() : SeenMatch(SettingsManager::LOW, 1, _open_modules)
    {
        auto& network = service<NetworkManager>();
        wait_for(network.signup_email_async("zoe@example.com", "12345678"));
        wait_for(network.ensure_online_ready_async());
        BackEnd& back_end = service<InsideNetwork>().back_end();
        const std::string player = network.get_user_id();
        friend_id = back_end.part<Accounts>().create({"device", "max"});
        back_end.part<Friends>().add(friend_id, player);
        back_end.part<Friends>().add(player, friend_id);
        const std::string channel = back_end.part<Messages>().open_channel_of_two(player, friend_id);
        // Counts n from 1 to 100,000 within the database. The player has written every third
        // message and the friend the others, one a minute.
        back_end.database.run(R"(INSERT INTO messages (channel_id, number, sender_id, reference, text, created_at_ms)
            WITH RECURSIVE numbers (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < $4)
            SELECT $1, n, CASE n % 3 WHEN 0 THEN $2 ELSE $3 END, n, 'Encore un six, je n''y crois pas ' || n, n * 60000
            FROM numbers)",
            channel, player, friend_id, MESSAGES);
        // The rows above were inserted directly, so the channel's own count and time of the last
        // message have to be brought in line with them.
        back_end.database.run(
            "UPDATE channels SET written = $2, last_at_ms = $2 * 60000 WHERE id = $1", channel, MESSAGES);
    }

    ChatScreenBase& open()
    {
        // Has to be set before the scene changes, as it tells the new screen whose conversation to
        // show.
        DmChatScreen::pending_user_id = friend_id;
        tree.change_scene(DmChatScreen::SCENE);
        auto& screen = dynamic_cast<ChatScreenBase&>(*tree.current_scene());
        // The messages arrive only while frames run. The extra frame after the loop lets the
        // screen show what has just come in.
        while (screen.thread().messages().empty())
            frame();
        frame();
        return screen;
    }
    void leave()
    {
        tree.change_scene(std::make_unique<Control>());
        frame();
        service<WritingDesk>().take_out("user:" + friend_id); // so that the next visit loads all messages again
    }

private:
    // Static because it is handed to the base class, which is built before this object exists. The
    // InsideNetwork started here is the one whose back end the constructor fills.
    static void _open_modules(Tree& tree)
    {
        tree.start_service<Worker>(0);
        tree.provide_service<Network>(tree.start_service<InsideNetwork>());
        tree.provide_service<HomeServer>(tree.start_service<InsideServer>());
        open_navigation(tree);
        open_online(tree);
        open_settings_screen(tree);
        open_friends(tree);
        open_notifications(tree);
        open_messages(tree);
        open_social_hub(tree);
    }
};

}

MEASURE(
    chat_open_ms, "a conversation of 100,000 messages, from the tap to its newest ones on screen, back end included")
{
    BenchChat bench;
    return milliseconds_of([&] { bench.open(); }, [&] { bench.leave(); });
}

MEASURE(chat_scroll_fps,
    "frames a second while a conversation of 100,000 messages scrolls and new ones arrive, drawn by software")
{
    static constexpr const char* PHRASES[] = {"Bien joué !", "Encore un six… je n'y crois pas 😂", "Revanche demain ?",
        "J'arrive dans dix minutes, le temps de coucher les petits. Gardez-moi la place des bleus !", "🎲🎲"};
    BenchChat bench;
    ChatScreenBase& screen = bench.open();
    std::vector<ChannelMessage> messages(MESSAGES);
    // Senders alternate in runs: three messages by the player, then four by the friend. Numbers
    // begin at 1, ids at 0.
    const auto write = [&](ChannelMessage& message, int i) {
        message.message_id = std::to_string(i);
        message.sender_id = i % 7 < 3 ? service<NetworkManager>().get_user_id() : bench.friend_id;
        message.text = PHRASES[i % 5];
        // Needs 64 bits: the last of the 100,000 messages gets 10,000,000,000, too much for a
        // 32-bit int.
        message.created_at_ms = (i + 1) * 100'000LL;
        message.number = i + 1;
    };
    for (int i = 0; i < MESSAGES; i++)
        write(messages[std::size_t(i)], i);
    screen.show_messages(std::move(messages));
    bench.frame();
    MessageThread& thread = screen.thread();
    // New messages continue the sequence, so the first one to arrive has the id 100000 and the
    // number 100,001.
    int count = MESSAGES, frame = 0;
    return frames_per_second([&] {
        // A message arrives in the frames 0, 20, 40 and so on. In every frame, the view moves 37
        // units towards the start of the conversation.
        if (frame++ % 20 == 0) {
            ChannelMessage message;
            write(message, count++);
            thread.receive(message, true);
        }
        thread.view().set_offset(thread.view().offset() - Vec2(0, 37));
        bench.frame();
    });
}
