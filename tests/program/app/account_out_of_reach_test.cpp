/*
 * Both tests run the whole game while its server answers 503 and refuses sockets. They open pages
 * that need the network and look for the French message about the missing connection. Then the
 * network recovers, the retry button is pressed, and the same page must work again. The first test
 * does this for a player whose session has ended, the second for a guest.
 */
#include "engine/ui/widgets/button.h"
#include "game/community/clubs/club_leaderboard_screen.h"
#include "game/community/clubs/club_search_screen.h"
#include "game/community/lobby/match_friend_targets.h"
#include "game/connections/invitations/game_invitation_manager.h"
#include "game/connections/safety/blocked_screen.h"
#include "game/connections/safety/privacy_screen.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/nav_stack.h"
#include "tests/program/app/whole_game.h"

TEST(AccountOutOfReach, OfflineScreensOfferARetryInsteadOfSigningIn)
{
    WholeGame game;
    game.done(service<NetworkManager>().signup_email_async("zoe@example.com", "12345678"));
    game.done(service<NetworkManager>().ensure_online_ready_async());
    // The list needs a single element type, so the SCENE constants of the screens are converted to
    // string_view like those of the doors.
    for (const std::string_view page : {SocialHubDoor::SCENE, GroupsDoor::SCENE, MessagesDoor::SCENE, ClubDoor::SCENE,
             NotificationCenterDoor::SCENE, MatchHistoryDoor::SCENE, CreatePrivateGameDoor::SCENE,
             std::string_view(BlockedScreen::SCENE), std::string_view(PrivacyScreen::SCENE),
             std::string_view(ClubSearchScreen::SCENE), std::string_view(ClubLeaderboardScreen::SCENE)}) {
        SCOPED_TRACE(page);
        InsideNetwork& network = game.network();
        // The server ends the session, and can't be reached for a new one
        network.answers.assign(1000, {503});
        // This must follow assign(), which fills all the answers with 503. The account request
        // takes the 401 and learns that the session is over; the attempts to get a new one then
        // meet the 503s.
        network.answers[0] = {401, R"({"message":"not_signed_in"})"};
        network.refused_sockets = 1000;
        network.end_sockets();
        game.done(service<NetworkManager>().fetch_account_async());
        // If the player were still signed in, the checks below would pass or fail for the wrong
        // reason, so the test stops here.
        ASSERT_FALSE(service<NetworkManager>().is_authenticated());
        EXPECT_EQ(service<GameInvitationManager>().invite_blocked_reason("somebody"), "Pas de connexion");
        EXPECT_EQ(MatchFriendTargets::action_state({}).text, "Pas de connexion");
        service<NavStack>().push(std::string(page));
        game.run(2);
        EXPECT_NE(game.seen().find("Pas de connexion"), std::string::npos) << game.seen();
        // "compte" means account: a page that shows it is asking the player to sign in, although
        // only the connection is missing.
        EXPECT_EQ(game.seen().find("compte"), std::string::npos) << game.seen();

        // Both obstacles have to go before the button is pressed, or the retry would use up
        // another of the 1000 prepared failures.
        network.answers.clear();
        network.refused_sockets = 0;
        for (Button* button : game.program.tree().current_scene()->all<Button>())
            if (button->is_shown() && button->text() == "Réessayer")
                button->press();
        game.run(4);
        EXPECT_EQ(game.seen().find("Pas de connexion"), std::string::npos) << game.seen();
        // The retry must leave the player on the page, not lead to another one.
        EXPECT_EQ(service<NavStack>().current_scene_path(), page);
    }
}

/// Guests can be in clubs, too. An account wouldn't help them here.
TEST(AccountOutOfReach, GuestsSeeInClubsThatTheyAreOffline)
{
    // Nobody signs up in this test, so the player stays a guest.
    WholeGame game;
    InsideNetwork& network = game.network();
    network.answers.assign(1000, {503});
    network.refused_sockets = 1000;
    for (const std::string_view page :
        {ClubDoor::SCENE, std::string_view(ClubSearchScreen::SCENE), std::string_view(ClubLeaderboardScreen::SCENE)}) {
        service<NavStack>().push(std::string(page));
        game.run(2);
        EXPECT_NE(game.seen().find("Pas de connexion"), std::string::npos) << page << game.seen();
    }
    network.answers.clear();
    network.refused_sockets = 0;
    // The three pages were pushed on top of each other without a retry in between. Only the last
    // is the current scene, so its button is pressed and its path is expected below.
    for (Button* button : game.program.tree().current_scene()->all<Button>())
        if (button->is_shown() && button->text() == "Réessayer")
            button->press();
    game.run(4);
    EXPECT_EQ(game.seen().find("Pas de connexion"), std::string::npos) << game.seen();
    EXPECT_EQ(service<NavStack>().current_scene_path(), ClubLeaderboardScreen::SCENE);
}
