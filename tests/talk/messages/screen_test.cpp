/*
 * Drives the conversation list and the menu for a single message through their widgets. The player
 * uses the game's own managers, while Max is a bare client on the same back end, so each thing Max
 * does must travel to the screen before it can be checked. That takes steps of the tree, which is
 * why nearly every action is followed by some. The row then hands the chosen person to the chat
 * scene through static fields.
 */
#include "engine/ui/widgets/label.h"
#include "game/connections/friends/social_manager.h"
#include "game/connections/online/session/network_manager.h"
#include "game/talk/messages/conversation_row.h"
#include "game/talk/messages/direct_message_manager.h"
#include "game/talk/messages/message_actions_modal.h"
#include "game/talk/messages/messages_screen.h"
#include "game/talk/messages/open.h"
#include "tests/home/menus/desk.h"
#include "tests/server/client.h"

namespace {

/// A player who opens the list of conversations.
struct ConversationsTest : Desk {
    ConversationsTest()
    {
        open_messages(tree);
        // An empty control is enough for the chat scene, as the tests only check that it is asked
        // for.
        scenes::add(DmChatDoor::SCENE, [] { return std::make_unique<Control>(); });
        go(MessagesScreen::SCENE);
    }
    // Creates the account directly on the back end, so the player's own session is untouched. The
    // token is filled in by the callback, which has to run before take() returns, or the result
    // would be empty.
    std::string sign_up(const std::string& name)
    {
        std::string token;
        const Json wish{{"email", name + "@example.com"}, {"password", "12345678"}, {"create", true}};
        network->back_end().calls.take({"sign_in_email", wish.dump(), "", "", "127.0.0.1"},
            [&](int, const std::string& answer) { token = text_in(*parse_json(answer), "token"); });
        return token;
    }
    // Looks the row up anew on each call, so no pointer is kept while the list changes. Without a
    // row, at() throws.
    ConversationRow& row() const { return *tree.current_scene()->all<ConversationRow>().at(0); }
    std::string preview() const { return row().find<Label>("SubtitleLabel")->text(); }
};

}

TEST_F(ConversationsTest, ListsConversations)
{
    EXPECT_TRUE(part("Empty").is_visible());
    EXPECT_FALSE(part("Loading").is_visible()) << "guests have no conversations to wait for";
    auto& manager = service<NetworkManager>();
    const auto account = manager.signup_email_async("zoe@example.com", "12345678");
    step(60);
    ASSERT_TRUE(account.is_done());
    const auto online = manager.ensure_online_ready_async();
    step(60);
    go(MessagesScreen::SCENE);
    EXPECT_TRUE(part("Empty").is_visible());

    Client max(network->back_end(), sign_up("max"));
    const std::string zoe = manager.get_user_id();
    max.call("update_account", {{"display_name", "Max"}});
    max.call("add_friends", {{"ids", {zoe}}});
    // Max's request comes first and the player accepts it, because only friends can write to each
    // other.
    const auto friends = service<SocialManager>().accept_friend_request_async(max.user_id);
    step(60);
    max.call("rpc_dm_send_message", {{"user_id", zoe}, {"text", "Coucou"}});
    step(60);
    EXPECT_TRUE(part("List").is_visible());
    EXPECT_EQ(preview(), "Coucou");
    const auto answer = service<DirectMessageManager>().send_message_async(max.user_id, "Salut");
    step(60);
    // The player's own messages get a prefix, unlike the one from Max above.
    EXPECT_EQ(preview(), "Vous : Salut");
    max.call("delete_friends", {{"ids", {zoe}}});
    const auto refresh = service<DirectMessageManager>().refresh_async();
    step(60);
    // The end of the friendship keeps the last message and adds a note to it.
    EXPECT_EQ(preview(), "Vous : Salut  ·  conversation fermée");

    // Navigation now records the wanted scene instead of changing to it, so the row's scene stays
    // in place.
    nav->simulated = true;
    row().press();
    EXPECT_EQ(nav->simulated_scene, DmChatDoor::SCENE);
    EXPECT_EQ(DmChatDoor::pending_user_id, max.user_id);
    // The pending fields are static and would outlast this test, so both are emptied after
    // reading.
    EXPECT_EQ(std::exchange(DmChatDoor::pending_display_name, ""), "Max");
    DmChatDoor::pending_user_id.clear();
}

TEST_F(ConversationsTest, OffersActionsForAMessage)
{
    // Adds a new menu for each text and gives it half a second to open. The reference stays valid
    // until that menu is closed.
    const auto open = [&](const std::string& text) -> MessageActionsModal& {
        auto& modal = tree.current_scene()->add<MessageActionsModal>();
        modal.open_for({.sender_id = "max", .username = "Max", .text = text}, false, false, true, true);
        step(30);
        return modal;
    };
    const std::string line(160, 'a');
    EXPECT_EQ(open(line).find<Label>("PreviewLabel")->text(), "« " + line + " »");
    // 160 characters fit. Of 161, the preview keeps 159 and adds the ellipsis, which makes 160
    // again.
    EXPECT_EQ(open(line + "a").find<Label>("PreviewLabel")->text(), "« " + line.substr(1) + "… »");
    auto& modal = open("un\ndeux");
    EXPECT_EQ(modal.find<Label>("PreviewLabel")->text(), "« un deux »");
    EXPECT_FALSE(modal.find("RetryButton")->is_shown());
    std::string chosen;
    modal.action_chosen.connect([&](const std::string& action) { chosen += action; });
    // A weak pointer becomes empty when the menu is destroyed, so it can be tested after the
    // choice without touching a dead object.
    const Weak<MessageActionsModal> left(modal);
    modal.find<Button>("DeleteButton")->press();
    step(60);
    EXPECT_EQ(chosen, "delete");
    EXPECT_FALSE(left);
}
