/*
 * One long test fills the game with a player's data: a friend, messages, rooms, invitations,
 * groups, a club and a draft. It first proves that these traces can be found in what the game
 * keeps and shows. Then another player signs in, and later signs out, and each time the traces
 * must be gone from the kept data, the screen, the requests sent and the managers. The order
 * matters, because each step builds on the state left by the one before.
 */
#include "engine/ui/widgets/button.h"
#include "game/community/clubs/club_manager.h"
#include "game/community/groups/group_manager.h"
#include "game/connections/friends/presence_manager.h"
#include "game/connections/friends/social_manager.h"
#include "game/connections/invitations/game_invitation_manager.h"
#include "game/connections/online/player_identity.h"
#include "game/home/menus/online/mode_select_online.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/talk/chat/game_chat_manager.h"
#include "game/talk/messages/direct_message_manager.h"
#include "game/talk/messages/writing_desk.h"
#include "tests/program/app/whole_game.h"
#include "tests/server/client.h"

TEST(PlayerChanged, NothingOfThePreviousPlayerIsLeft)
{
    WholeGame game;
    auto& manager = service<NetworkManager>();
    BackEnd& back_end = game.network().back_end();
    game.done(manager.signup_email_async("zoe@example.com", "12345678"));
    game.done(manager.set_display_name_async("Zoé Dupont"));
    game.done(manager.ensure_online_ready_async());
    const std::string zoe = manager.get_user_id();

    // A friend is added, writes to the player in her room, and invites her to another one.
    Client max(back_end, game.token_of("max@example.com"));
    max.call("update_account", {{"display_name", "Maxence"}});
    game.done(service<SocialManager>().send_friend_request_async(max.user_id));
    // The friendship needs both sides: the request above and this answer to it.
    max.call("add_friends", {{"ids", {zoe}}});
    max.call("rpc_dm_send_message", {{"user_id", zoe}, {"text", "Un secret"}});
    service<NavStack>().push(std::string(ModeSelectOnline::SCENE));
    game.run(1);
    game.program.tree().root().find<Button>("CreateRoomButton")->press();
    // The room is created over the network, so its id and code can only be read after some time
    // has passed.
    game.run(2);
    const std::string room = manager.match_id, code = manager.private_match_code;
    ASSERT_EQ(max.join(room), "");
    max.wish(MatchOp::INTENT_CHAT, {{"kind", "text"}, {"text", "Coucou !"}});
    // He leaves her room before opening his own, but his line stays in her chat and must be found
    // on the screen below.
    max.call("leave_match", {{"match_id", room}});
    const std::string other_room = text_in(max.call("rpc_create_private_match", {{"size", 2}}), "matchId");
    max.join(other_room);
    max.call("rpc_create_game_invitation", {{"receiver_id", zoe}, {"match_id", other_room}});
    game.done(service<GroupManager>().create_group_async("Les Dés", "🎲", {max.user_id}));
    // She creates one group and is invited to another, which gives the one group and the one
    // pending invitation counted below.
    max.call("rpc_create_group", {{"name", "Les Pions"}, {"user_ids", {zoe}}});
    game.done(service<ClubManager>().create_async({.tag = "LION", .name = "Les Lions"}));
    game.run(2);
    // These checks prove that the data has arrived. Without them, finding the managers empty later
    // would mean nothing.
    EXPECT_TRUE(service<ClubManager>().has_club());
    EXPECT_EQ(service<DirectMessageManager>().get_total_unread(), 1);
    EXPECT_EQ(service<GroupManager>().get_my_groups().size(), 1u);
    EXPECT_EQ(service<GroupManager>().get_pending_invitation_count(), 1);

    std::vector<std::string> traces{
        zoe, "Zoé Dupont", "zoe@example.com", max.user_id, "Maxence", room, code, "Coucou !", other_room, "Un secret"};
    // Returns the traces that occur in a text, in the order of the list above, so the expected
    // lists must keep that order. It captures by reference and thus sees traces added or replaced
    // later.
    const auto traces_in = [&](const std::string& where) {
        std::vector<std::string> found;
        std::ranges::copy_if(
            traces, std::back_inserter(found), [&](const auto& trace) { return where.find(trace) != where.npos; });
        return found;
    };
    using Traces = std::vector<std::string>;
    // The room's code, its chat and the id of the other room are missing here: they aren't kept on
    // the device.
    EXPECT_EQ(traces_in(game.kept()),
        (Traces{zoe, "Zoé Dupont", "zoe@example.com", max.user_id, "Maxence", room, "Un secret"}));
    EXPECT_EQ(traces_in(game.seen()), (Traces{"Zoé Dupont", "Maxence", "Coucou !"}));

    service<WritingDesk>().write("a channel", "Tu viens dimanche ?");
    traces.push_back("Tu viens dimanche ?");
    // The draft needs a moment to be saved. The next line makes sure it was, so that its later
    // absence proves something.
    game.run(1);
    EXPECT_NE(game.kept().find(traces.back()), std::string::npos);

    const auto expect_nothing = [&](const char* now) {
        EXPECT_EQ(traces_in(game.kept()), Traces()) << now;
        EXPECT_EQ(traces_in(game.seen()), Traces()) << now << game.seen();
        EXPECT_EQ(traces_in(game.sent), Traces()) << now;
        EXPECT_TRUE(service<SocialManager>().get_relations().empty()) << now;
        EXPECT_TRUE(service<GameInvitationManager>().get_pending_invitations().empty()) << now;
        EXPECT_EQ(service<PresenceManager>().get_presence(max.user_id), PresenceManager::OFFLINE) << now;
        // With the friend's name forgotten, only the generic name made from the id may come back.
        EXPECT_EQ(service<PlayerIdentity>().resolve(max.user_id), PlayerIdentity::generic_name(max.user_id)) << now;
        EXPECT_TRUE(service<GameChatManager>().get_messages().empty()) << now;
        EXPECT_TRUE(service<DirectMessageManager>().get_conversations().empty()) << now;
        EXPECT_FALSE(service<ClubManager>().has_club()) << now;
        EXPECT_TRUE(service<GroupManager>().get_my_groups().empty()) << now;
        EXPECT_EQ(service<GroupManager>().get_pending_invitation_count(), 0) << now;
    };
    // The token itself isn't used; the call is there so that the account exists before the login.
    game.token_of("ines@example.com");
    // Earlier requests rightly contain the first player's data, so only those sent from here on
    // are checked.
    game.sent.clear();
    // There is no logout before this, so the change of player alone has to clear everything.
    game.done(manager.login_email_async("ines@example.com", "12345678"));
    game.done(manager.ensure_online_ready_async());
    game.run(3);
    expect_nothing("Inès is signed in");

    game.done(manager.set_display_name_async("Inès Durand"));
    // The id has to be read before the logout, while it is still hers. Replacing the list makes
    // the next check look for the second player's traces.
    traces = {manager.get_user_id(), "Inès Durand", "ines@example.com"};
    game.sent.clear();
    game.done(manager.logout_async());
    // Three seconds give late answers and delayed saves the chance to bring something back.
    game.run(3);
    expect_nothing("nobody is signed in");
}
