/*
 * Checks who is signed in, and what is saved on the device, when requests fail, overlap, arrive
 * late or lose their replies. Each test drives a `NetworkManager` against its own back end on a
 * simulated clock, so whole days pass at once. `answers` replaces the next replies, `lost_answers`
 * drops replies, and `delay` keeps requests under way while something else happens. Calling
 * `start` again gives a new manager that knows only what `SavedAccount` has kept.
 */
#include "engine/platform/scripted_device.h"
#include "game/connections/online/session/saved_account.h"
#include "game/interface/display/notices.h"
#include "server/accounts/identity_tokens.h"
#include "tests/connections/online/online_game.h"

static const std::string PASSWORD = "trois petits pions";

static std::string google_token(OnlineGame& game, const std::string& name)
{
    return game.network.back_end().part<IdentityTokens>().sign_for_tests(
        "google", {name, name + "@example.com"}, game.tree.clock().unix_seconds() + 60);
}

TEST(Session, ConcurrentRequestsShareOneSession)
{
    OnlineGame game;
    int announced = 0;
    // A failure adds zero, so only successes are counted.
    game.manager->online_ready.connect([&](bool success) { announced += success; });
    EXPECT_TRUE(game.requests.empty()) << "the game doesn't connect by itself";
    // Both calls are made before the tree runs, so the second one finds the first still under way
    // and has to join it.
    const auto first = game.manager->ensure_online_ready_async(), second = game.manager->ensure_online_ready_async();
    EXPECT_TRUE(game.done(first));
    EXPECT_TRUE(game.done(second));
    EXPECT_EQ(announced, 1);
    EXPECT_EQ(game.requests.size(), 2u) << "one session and one socket";
    EXPECT_EQ(game.network.back_end().lines.count(), 1);
    EXPECT_TRUE(game.manager->is_guest());
    EXPECT_FALSE(game.manager->has_saved_account());
    // The game is online already, so this call must succeed without another announcement.
    game.done(game.manager->ensure_online_ready_async());
    EXPECT_EQ(announced, 1);
}

TEST(Session, TheSavedAccountIsForgottenOnlyIfItIsRefused)
{
    // A reply to the first request after a restart, and whether the saved account must outlast it.
    struct Case {
        HttpReply reply;
        bool is_kept;
    };
    // Keeps only the title of the last notice. It stays empty if the player was told nothing.
    struct : Notices {
        void notify_local(const std::string& title, const std::string&, const std::string&) override { last = title; }
        std::string last;
    } notices;
    // Only the last reply is a refusal of the account. A busy or broken server, no connection at
    // all (status 0), or a web page in place of the expected data says nothing about the account,
    // even with status 200.
    for (const auto& [reply, is_kept] : {Case{{503, "{}"}, true}, {{429, "{}"}, true}, {{500, "oops"}, true},
             {{0, "", "no route"}, true}, {{404, "<html>no such page</html>"}, true},
             {{200, "<html>soon</html>"}, true}, {{401, R"({"message":"invalid_token"})"}, false}}) {
        OnlineGame game;
        // The comma makes the sign-in finish before the id is read.
        const std::string guest = (game.done(game.manager->ensure_authenticated_async()), game.manager->get_user_id());
        ASSERT_TRUE(game.done(game.manager->signup_email_async("zoe@example.com", PASSWORD)).ok);
        EXPECT_EQ(game.manager->get_user_id(), guest) << "the guest's account is upgraded";

        game.start();
        EXPECT_TRUE(game.manager->has_saved_email_account());
        game.tree.provide_service<Notices>(notices);
        // The restarted game gets this in place of the back end's answer to its first request.
        game.network.answers.push_back(reply);
        // The two values are opposites. A kept account makes the sign-in fail for now, while a
        // forgotten one lets the game go on as a new guest.
        EXPECT_NE(game.done(game.manager->ensure_authenticated_async()), is_kept)
            << "no guest account replaces the player's own";
        EXPECT_NE(game.manager->get_user_id(), guest);
        EXPECT_EQ(game.manager->has_saved_account(), is_kept) << reply.status;
        EXPECT_EQ(SavedAccount::load().email, is_kept ? "zoe@example.com" : "");
        EXPECT_EQ(notices.last, is_kept ? "" : "Tu n'es plus connecté");
        // The prepared reply has been used up, so the next attempt reaches the back end and opens
        // the saved account.
        if (is_kept) {
            game.done(game.manager->ensure_authenticated_async());
            EXPECT_EQ(game.manager->get_user_id(), guest);
        }
    }
}

TEST(Session, ConnectsAutomaticallyAfterAnOfflineStart)
{
    OnlineGame game;
    // The requests find no route at first. The game must then connect within 20 seconds without
    // being asked again.
    game.network.answers.assign(3, {0, "", "no route"});
    EXPECT_FALSE(game.done(game.manager->ensure_online_ready_async()));
    game.tree.run_for(20);
    EXPECT_TRUE(game.manager->is_socket_connected()) << "guests reconnect, too";
    ASSERT_TRUE(game.done(game.manager->signup_email_async("zoe@example.com", PASSWORD)).ok);
    const std::string zoe = game.manager->get_user_id();
    // After a restart the same failure must lead back to the saved account, not to a new guest.
    game.start();
    game.network.answers.assign(3, {0, "", "no route"});
    EXPECT_FALSE(game.done(game.manager->ensure_online_ready_async()));
    game.tree.run_for(20);
    EXPECT_EQ(game.manager->get_user_id(), zoe);
    EXPECT_TRUE(game.manager->is_socket_connected());
}

TEST(Session, TokensAreOnlySentToTheirOwnServer)
{
    OnlineGame game;
    game.done(game.manager->ensure_online_ready_async());
    game.done(game.manager->signup_email_async("zoe@example.com", PASSWORD));
    const std::string token = SavedAccount::load().refresh_token;
    ASSERT_FALSE(token.empty());
    // From here on, only requests made after the change of server are looked at.
    game.requests.clear();
    game.settings.set_server_host("example.com:8000");
    game.tree.run_for(1);
    ASSERT_FALSE(game.requests.empty());
    for (const HttpRequest& request : game.requests) {
        // A host with a port is reached over plain HTTP. One without a port, as at the end of this
        // test, gets HTTPS on port 443.
        EXPECT_EQ(request.address.find("http://example.com:8000/"), 0u);
        EXPECT_EQ(request.body.find(token), std::string::npos);
    }
    // The new server knows the player only as a guest. The account of the former server stays
    // saved with its token, ready for a return.
    EXPECT_TRUE(game.manager->is_guest());
    EXPECT_EQ(SavedAccount::load().refresh_token, token);
    // A reply is ignored if the player has chosen another server meanwhile.
    game.network.delay = 1;
    const auto login = game.manager->login_email_async("zoe@example.com", PASSWORD);
    game.settings.set_server_host("example.com");
    EXPECT_FALSE(game.done(login).ok);
    game.network.delay = 0;
    game.tree.run_for(1);
    EXPECT_EQ(game.requests.back().address.find("https://example.com:443/"), 0u);
}

/// Requests that were sent for another player are still running when the player signs in or out.
TEST(Session, IgnoresRepliesForThePreviousPlayer)
{
    OnlineGame game;
    // Creates an account with a name and returns its id. The player must not be signed in to a
    // full account, hence the logout between the two calls.
    const auto sign_up = [&](const char* email, const char* name) {
        game.done(game.manager->signup_email_async(email, PASSWORD));
        game.done(game.manager->set_display_name_async(name));
        return game.manager->get_user_id();
    };
    const std::string leo = sign_up("leo@example.com", "Léo");
    game.done(game.manager->logout_async());
    const std::string zoe = sign_up("zoe@example.com", "Zoé");
    const SavedAccount saved = SavedAccount::load();
    // Zoé's saved token is in turn valid, refused and absent, so that the restarted game takes a
    // different path to its session each time.
    for (const char* token : {saved.refresh_token.c_str(), "refused", ""}) {
        SavedAccount of_zoe = saved;
        of_zoe.refresh_token = token;
        of_zoe.save();
        game.start();
        // Keeps the login and the game's own sign-in under way together.
        game.network.delay = 0.3;
        const auto login = game.manager->login_email_async("leo@example.com", PASSWORD);
        const auto ready = game.manager->ensure_online_ready_async(); // completes after the login
        EXPECT_TRUE(game.done(login).ok);
        game.done(ready);
        EXPECT_EQ(game.manager->get_user_id(), leo) << token;
        EXPECT_FALSE(game.manager->is_guest());
        EXPECT_EQ(SavedAccount::load().email, "leo@example.com");
        // The refusal of Zoé's token may arrive when Léo's account has been saved already, and
        // must not erase it.
        EXPECT_FALSE(SavedAccount::load().refresh_token.empty()) << token;
        game.network.delay = 0;
    }
    const auto login = game.manager->login_email_async("zoe@example.com", PASSWORD);
    // This request is still sent for Léo, whose session the login is about to replace.
    const auto fetch = game.manager->fetch_account_async();
    game.done(login);
    EXPECT_FALSE(game.done(fetch).ok);
    // Léo's name would appear here if the late reply were written to Zoé's account.
    EXPECT_EQ(SavedAccount::load().display_name, "");

    game.start();
    game.network.delay = 0.3;
    const auto ready = game.manager->ensure_online_ready_async();
    // A tenth of a second is less than the delay, so the saved account's sign-in has been sent but
    // not answered when the player signs out.
    game.tree.run_for(0.1);
    game.done(game.manager->logout_async());
    game.done(ready);
    EXPECT_NE(game.manager->get_user_id(), zoe);
    // A late reply must not save the token again, or the next start would undo the logout.
    EXPECT_EQ(SavedAccount::load().refresh_token, "");
}

/// The guest's account has been linked, but the game missed the reply.
TEST(Session, AGuestKeepsTheAccountAfterLinkingItElsewhere)
{
    OnlineGame game;
    game.done(game.manager->ensure_online_ready_async());
    const std::string guest = game.manager->get_user_id();
    EXPECT_TRUE(game.done(game.manager->link_google_async(google_token(game, "zoe"))).ok);
    game.tree.run_for(86'400); // the session is renewed meanwhile
    // The back end carries out the next request, but its reply never arrives. The game takes the
    // sign-up for a failure although the account has changed.
    game.network.lost_answers = 1;
    EXPECT_FALSE(game.done(game.manager->signup_email_async("zoe@example.com", PASSWORD)).ok);
    game.start();
    game.done(game.manager->ensure_online_ready_async());
    EXPECT_EQ(game.manager->get_user_id(), guest);
    // Repeating the sign-up with the same address and password counts as a success, since the
    // account has them already.
    EXPECT_EQ(game.done(game.manager->signup_email_async("zoe@example.com", PASSWORD)).error, "");
    game.done(game.manager->logout_async());
    game.done(game.manager->ensure_online_ready_async());
    EXPECT_NE(game.manager->get_user_id(), guest) << "the guest's account has become a full one, and was signed out";
}

TEST(Session, RenewalIsRetriedUntilItSucceeds)
{
    OnlineGame game;
    game.done(game.manager->ensure_online_ready_async());
    // Stops at 0.79 of a day, while the session is still valid and before its renewal.
    game.tree.run_for(0.79 * 86'400);
    // The added replies are empty, and each request uses up one. For 800 of them to cover the
    // 21,600 seconds below, the game may ask about once in 27 seconds on average.
    game.network.answers.resize(800); // the server doesn't reply for more than six hours
    game.tree.run_for(0.25 * 86'400);
    // After 1.04 days the session has run out without a renewal.
    EXPECT_FALSE(game.manager->is_authenticated());
    // The game must use up the remaining empty replies within these 8,640 seconds and then renew
    // the session by itself.
    game.tree.run_for(0.1 * 86'400);
    EXPECT_TRUE(game.manager->is_authenticated());
    EXPECT_TRUE(game.manager->is_socket_connected());
}

TEST(Session, LastsIfTheReplyToARenewalIsLost)
{
    OnlineGame game;
    game.done(game.manager->ensure_online_ready_async());
    game.tree.run_for(0.79 * 86'400);
    game.network.lost_answers = 1;
    // Runs until a reply has been lost, which is the one to the renewal, as the test sends nothing
    // itself.
    while (game.network.lost_answers > 0)
        game.tree.run_for(1);
    // Covers 150 seconds, so the session has to work right after the loss as well as after further
    // attempts to renew it.
    for (int i = 0; i < 30; i++) {
        EXPECT_TRUE(game.done(game.manager->fetch_account_async()).ok);
        game.tree.run_for(5);
    }
}

TEST(Session, IsRenewedInTimeAfterTheDeviceHasSlept)
{
    OnlineGame game;
    game.done(game.manager->ensure_online_ready_async());
    auto& clock = game.tree.clock();
    clock.set_unix_milliseconds(clock.unix_milliseconds() + 23 * 3'600'000); // timers don't run while the device sleeps
    game.network.end_sockets();
    // The clock has now advanced 25 hours, but timers have counted only two. A renewal planned by
    // timer alone would come too late.
    game.tree.run_for(2 * 3600);
    EXPECT_TRUE(game.done(game.manager->fetch_account_async()).ok);
    EXPECT_TRUE(game.manager->is_authenticated());
}

TEST(Session, ReportsANewTimeZone)
{
    // Declared before the game, so that it outlives the services that use it.
    ScriptedDevice device;
    OnlineGame game;
    game.tree.provide_service<Device>(device);
    // The first manager was started before the device was provided. A new one is needed to notice
    // when the game regains focus.
    game.start();
    game.done(game.manager->ensure_online_ready_async());
    game.requests.clear();
    const int zone = game.tree.clock().zone_minutes() + 60;
    game.tree.clock().set_zone_minutes(zone);
    // The zone is compared each time the game regains focus. The second look finds nothing new and
    // must send nothing.
    for (int looks = 0; looks < 2; looks++) {
        device.focus_gained.emit();
        game.tree.run_for(1);
    }
    ASSERT_EQ(game.requests.size(), 1u);
    EXPECT_EQ(int_in(*parse_json(game.requests[0].body), "zone"), zone);
}

TEST(Session, AWrongPasswordKeepsTheCurrentPlayerSignedIn)
{
    OnlineGame game;
    game.done(game.manager->ensure_online_ready_async());
    game.done(game.manager->signup_email_async("zoe@example.com", PASSWORD));
    game.done(game.manager->set_display_name_async("Zoé"));
    const std::string zoe = game.manager->get_user_id();
    EXPECT_EQ(game.done(game.manager->login_email_async("zoe@example.com", PASSWORD + "!")).error,
        "E-mail ou mot de passe incorrect.");
    EXPECT_EQ(game.done(game.manager->login_email_async("leo@example.com", PASSWORD)).error,
        "Ce compte n'existe pas — vérifiez l'e-mail ou créez un compte.");
    // The password is right this time, but the prepared reply takes the place of the back end's
    // answer.
    game.network.answers.push_back({429, R"({"message":"rate_limited"})"});
    EXPECT_EQ(game.done(game.manager->login_email_async("zoe@example.com", PASSWORD)).error,
        "Trop d'essais. Attends une minute avant le suivant.");
    // None of the three failed logins may have touched the session, the socket or the saved
    // account.
    EXPECT_EQ(game.manager->get_user_id(), zoe);
    EXPECT_TRUE(game.manager->is_socket_connected());
    EXPECT_EQ(SavedAccount::load().display_name, "Zoé");
    // Signing up upgrades a guest, but a player with a full account must sign out first.
    EXPECT_EQ(
        game.done(game.manager->signup_email_async("leo@example.com", PASSWORD)).error, "Vous êtes déjà connecté.");
}

TEST(Session, SigningInAsAnotherPlayerKeepsTheGameOnline)
{
    OnlineGame game;
    game.done(game.manager->signup_email_async("zoe@example.com", PASSWORD));
    game.done(game.manager->logout_async());
    // The game is online as a new guest, so the login has to replace a socket that belongs to
    // another player.
    game.done(game.manager->ensure_online_ready_async());
    ASSERT_TRUE(game.done(game.manager->login_email_async("zoe@example.com", PASSWORD)).ok);
    game.tree.run_for(1);
    EXPECT_TRUE(game.manager->is_socket_connected()) << "even if the player has left the screen for signing in";
}

TEST(Session, AFailedDeletionReportsTheLostMatch)
{
    OnlineGame game;
    game.done(game.manager->ensure_online_ready_async());
    ASSERT_TRUE(game.done(game.manager->find_quick_match_async(2)));
    int losses = 0;
    game.events.net_connection_lost.connect([&] { losses++; });
    // This is the only prepared reply, so the deletion itself fails.
    game.network.answers = {{503}};
    EXPECT_FALSE(game.done(game.manager->delete_account_async()).ok);
    // The match is given up although the account still exists.
    EXPECT_EQ(game.manager->match_id, "");
    EXPECT_EQ(losses, 1) << "or the player would wait in front of a board where nothing happens";
}

TEST(Session, SigningInWithAProviderOpensItsAccount)
{
    OnlineGame game;
    const auto token_of = [&](const char* name) { return google_token(game, name); };
    game.done(game.manager->ensure_authenticated_async());
    const std::string first_guest = game.manager->get_user_id();
    EXPECT_TRUE(game.done(game.manager->authenticate_google_async(token_of("zoe"))).ok);
    EXPECT_EQ(game.manager->get_user_id(), first_guest)
        << "the Google account is new, so the guest's account is linked to it";
    EXPECT_EQ(game.manager->get_account_email(), "zoe@example.com");
    game.done(game.manager->fetch_account_async());
    EXPECT_TRUE(game.manager->is_google_linked());
    // The account has no password or other provider, so without Google nobody could open it again.
    // Only a part of the message is compared.
    EXPECT_NE(
        game.done(game.manager->unlink_google_async(token_of("zoe"))).error.find("seul moyen"), std::string::npos);

    game.done(game.manager->logout_async());
    EXPECT_FALSE(game.manager->has_saved_account());
    // A new guest has signed in. The Google account has an owner by now, so the next sign-in must
    // switch to that player and not link this guest.
    game.done(game.manager->ensure_authenticated_async());
    EXPECT_NE(game.manager->get_user_id(), first_guest);
    EXPECT_TRUE(game.done(game.manager->authenticate_google_async(token_of("zoe"))).ok);
    EXPECT_EQ(game.manager->get_user_id(), first_guest) << "the Google account belongs to this player already";

    // Blanks count as an empty token, which has a message of its own. A token with content that
    // can't be verified is reported as invalid or expired.
    EXPECT_EQ(game.done(game.manager->authenticate_apple_async("  ")).error, "Jeton Apple vide.");
    EXPECT_EQ(game.done(game.manager->authenticate_apple_async("a.b.c")).error,
        "Connexion Apple refusée : jeton invalide ou expiré. Réessayez.");
    // Four of the fields are given, and the error names the two that are absent.
    EXPECT_EQ(game.done(game.manager->link_game_center_async(
                            {{"bundle_id", "b"}, {"player_id", "p"}, {"public_key_url", "u"}, {"signature", "s"}}))
                  .error,
        "Réponse Game Center incomplète (salt, timestamp).");
}
