/*
 * Registers a scene for the list of conversations and one for the actions of a single message. The
 * first puts a Writers node on the tree's root and returns an empty control; Writers then signs up
 * an account, fills the back end that runs inside the program and sends the navigation to the
 * messages screen. The second only opens the modal with fixed values.
 */
#include "tools/gallery/talk/messages/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/connections/online/session/inside_network.h"
#include "game/connections/online/session/network_manager.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/talk/messages/message_actions_modal.h"
#include "game/talk/messages/messages_screen.h"
#include "server/accounts/accounts.h"
#include "server/friends/friends.h"
#include "server/messages/messages.h"

namespace {

/// Lets friends write to the player, and opens the list of conversations.
class Writers final : public Node {
private:
    void ready() override { _write(); }
    Task<> _write()
    {
        // The letters are written straight into the back end, which can only be reached through
        // this service. Without it, the coroutine ends before it signs up, and the empty control
        // stays.
        auto* inside = find_service<InsideNetwork>();
        if (!inside)
            co_return;
        auto& network = service<NetworkManager>();
        // The order matters: _fill() needs the user ID that the sign-up provides, and the
        // conversations are in place before the messages screen opens.
        co_await network.signup_email_async("zoe@example.com", "12345678");
        _fill(inside->back_end(), network.get_user_id());
        co_await network.ensure_online_ready_async();
        service<NavStack>().reset(std::string(MessagesScreen::SCENE));
    }
    static void _fill(BackEnd& back_end, const std::string& me)
    {
        struct Letter {
            const char *name, *text;
            int days_ago, count;
            bool is_mine = false, is_closed = false;
        };
        // The clock is moved for each letter, so all ages are counted from this one moment and
        // don't add up.
        const std::int64_t now = back_end.clock.unix_milliseconds();
        for (const Letter& letter :
            {Letter{"Papi Gérard", "Bon anniversaire ma grande ! On se fait une partie ce soir ?", 40, 1, false, true},
                {"LeRoiDuDoubleSix_972", "Revanche quand tu veux 😏", 1, 12},
                {"Grand-mère Françoise", "J'ai encore appuyé sur le mauvais bouton, tu peux m'expliquer où est le dé ?",
                    0, 1},
                {"Naïm", "D'accord, à tout à l'heure", 0, 1, true}}) {
            auto& accounts = back_end.part<Accounts>();
            auto& messages = back_end.part<Messages>();
            auto& friends = back_end.part<Friends>();
            const std::string id = accounts.create({"email", letter.name});
            accounts.rename(id, letter.name);
            friends.add(id, me);
            friends.add(me, id);
            // 40 days are 3,456,000,000 milliseconds, more than 32 bits can hold, so the product
            // is calculated with 64 bits.
            back_end.clock.set_unix_milliseconds(now - letter.days_ago * std::int64_t(86'400'000));
            const std::string channel = messages.open_channel_of_two(id, me);
            // The last argument differs for each message of a letter, as it ends with the count:
            // "Papi Gérard0" for the first one, and endings from 0 to 11 for the letter that is
            // sent twelve times.
            for (int i = 0; i < letter.count; i++)
                messages.write(channel, letter.is_mine ? me : id, letter.text, letter.name + std::to_string(i));
            // The friendship ends only after the message has been written, so the closed
            // conversation still has something to show.
            if (letter.is_closed)
                friends.remove(id, me);
        }
        // Puts the clock back, or the back end would go on with the day of the last letter.
        back_end.clock.set_unix_milliseconds(now);
    }
};

}

void open_gallery_messages(Tree& tree)
{
    scenes::add("scenes/test/conversations", [&tree] {
        // The node hangs on the root and not on the returned control, so it doesn't depend on that
        // control while it changes the screen.
        tree.root().add<Writers>();
        return std::make_unique<Control>();
    });
    scenes::add("scenes/test/message_actions", [] {
        auto screen = std::make_unique<Control>();
        screen->place(anchors::FULL);
        screen->add<MessageActionsModal>().open_for(
            {.sender_id = "7", .username = "LeRoiDuDoubleSix_972", .text = "Revanche quand tu veux 😏\nCe soir ?"},
            false, true, true, true);
        return screen;
    });
}
