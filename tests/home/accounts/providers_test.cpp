/*
 * Tests signing in with Google, Apple, Facebook and Game Center, from the game's request to the
 * account at the back end. The game opens an address on a scripted device, and `Browser` visits it
 * and answers the provider's page. For Google and Apple the browser then returns to a port of the
 * game, while for Facebook the game asks repeatedly whether the player has entered a code. The
 * resulting proof goes to the network manager, which signs in or links the account. Game Center
 * uses a simulated plugin instead, and the last tests let a back end verify Facebook tokens over
 * real connections.
 */
#include "engine/base/secrets.h"
#include "engine/files/config_file.h"
#include "engine/platform/scripted_device.h"
#include "game/home/accounts/sign_in/apple_sign_in.h"
#include "game/home/accounts/sign_in/facebook_sign_in.h"
#include "game/home/accounts/sign_in/game_center_sign_in.h"
#include "game/home/accounts/sign_in/google_sign_in.h"
#include "server/accounts/facebook.h"
#include "tests/connections/online/online_game.h"
#include "tests/home/accounts/browser.h"
#include "tests/server/direct.h"
#include <future>

// Tests signing in with other providers. A back end in development mode imitates them.

namespace {

// Joins a game, a scripted device and a browser that talks directly to the imitated providers. The
// device is provided before the sign-in services start, since these open their addresses on it.
struct ProvidersTest : testing::Test {
    ProvidersTest()
    {
        game.tree.provide_service<Device>(device);
        google = &game.tree.start_service<GoogleSignIn>(config<GoogleAuthConfig>("google"));
        apple = &game.tree.start_service<AppleSignIn>(config<AppleAuthConfig>("apple"));
        facebook = &game.tree.start_service<FacebookSignIn>(config<FacebookAuthConfig>("facebook"));
    }

    /// Returns the configuration that the back end provides for games.
    template <class Config> Config config(const char* provider)
    {
        // Uses the settings that the back end itself hands out, so its client names and addresses
        // match those of the imitated providers. Any fault while reading them fails the test.
        const Json sections = *parse_config(providers.settings("http://inside"));
        Config read;
        Record record(provider, dictionary_in(sections, provider));
        record.read_into(read);
        EXPECT_TRUE(record.faults().empty());
        return read;
    }
    // Advances the game in steps of 0.05 seconds, so that timers and replies take their turns as
    // in play. Long timeouts therefore need no real waiting.
    void run(double length)
    {
        for (double passed = 0; passed < length; passed += 0.05)
            game.tree.step(0.05);
    }
    std::string opened() const { return device.opened.empty() ? "" : device.opened.back(); }

    // The order of these members matters: `providers` refers to a part of `game`, and `browser` is
    // built from `providers`.
    OnlineGame game;
    ScriptedDevice device;
    Providers& providers = game.network.back_end().part<Providers>();
    // The browser runs the game while it waits for the page, because both share one thread and the
    // game could not reply otherwise.
    Browser browser{providers, [this] { run(0.05); }};
    GoogleSignIn* google;
    AppleSignIn* apple;
    FacebookSignIn* facebook;
};

}

TEST_F(ProvidersTest, AGuestWhoSignsInThroughTheBrowserKeepsEverything)
{
    game.done(game.manager->ensure_authenticated_async());
    const std::string guest = game.manager->get_user_id();

    const auto at_google = google->sign_in_async();
    // The position 0 means that the address starts with this text. The browser is sent back to a
    // port on the player's own device.
    EXPECT_EQ(
        opened().find("http://inside/providers/google/authorize?client_id=ludo&redirect_uri=http%3A%2F%2F127"), 0);
    EXPECT_NE(opened().find("&response_type=code&scope=openid%20email%20profile&code_challenge="), std::string::npos);
    EXPECT_NE(browser.sign_in(opened()).find("Connexion réussie"), std::string::npos);
    const SignInResult proof = game.done(at_google);
    EXPECT_EQ(proof.error, "");
    EXPECT_TRUE(game.done(game.manager->authenticate_google_async(proof.id_token)).ok);
    EXPECT_EQ(game.manager->get_user_id(), guest);
    EXPECT_EQ(game.manager->get_account_email(), "zoe@example.com");

    const auto at_apple = apple->sign_in_async();
    // Apple accepts `query` only when no scope is requested. The reply then arrives in the address
    // of a plain GET request.
    EXPECT_NE(opened().find("response_mode=query&scope=&state="), std::string::npos);
    EXPECT_NE(browser.sign_in(opened()).find("Connexion réussie"), std::string::npos);
    EXPECT_TRUE(game.done(game.manager->link_apple_async(game.done(at_apple).id_token)).ok);

    std::string code;
    facebook->verification_ready.connect([&](const auto& info) { code = info.user_code; });
    const auto at_facebook = facebook->sign_in_async();
    // The game must first receive the code from Facebook before it can show it, copy it and open
    // the page.
    run(1);
    EXPECT_FALSE(code.empty());
    EXPECT_EQ(device.clipboard_text, code);
    EXPECT_NE(browser.open(opened()).find("value=\"" + code), std::string::npos) << "the code is already filled in";
    // A wrong code is refused on the page but doesn't end the attempt, so the right one still
    // works afterwards.
    EXPECT_NE(
        browser.open(browser.last_target, "answer=yes&name=zoe&user_code=WRONG").find("Ce code"), std::string::npos);
    browser.open(browser.last_target, "answer=yes&name=zoe&user_code=" + code);
    EXPECT_TRUE(game.done(game.manager->link_facebook_async(game.done(at_facebook).access_token)).ok);

    // Fetches the account again before the links of all three providers are checked together.
    game.done(game.manager->fetch_account_async());
    EXPECT_TRUE(
        game.manager->is_google_linked() && game.manager->is_apple_linked() && game.manager->is_facebook_linked());
}

TEST_F(ProvidersTest, ErrorsAreExplained)
{
    EXPECT_EQ(secrets::pkce_challenge_from_verifier("dBytkGrV7XUM-uB69V58vsaQZE0r9z_pB2iCFRQUiHi"),
        "E9Melhoa2OwvFrEMTJguCHaoeK1t8URWbuGJSstw-cM"); // the example in RFC 7636
    // Both helpers read the address opened last, so they must be called after the attempt has
    // started.
    const auto state = [&] { return decode_form(opened().substr(opened().find('?') + 1))["state"]; };
    const auto way_back = [&] { return decode_form(opened().substr(opened().find('?') + 1))["redirect_uri"] + "/?"; };
    struct Case {
        std::string query, error;
    };
    // A query that ends in `state=` gets the attempt's own state appended. The first two cases
    // lack the right state and are refused for that reason, even though the first one has a code.
    for (const Case& each : std::vector<Case>{
             {"code=4%2Fabc&state=wrong", "Réponse de redirection invalide (state)."},
             {"", "Réponse de redirection invalide (state)."},
             {"state=", "Réponse de redirection sans code d'autorisation."},
             {"error=access_denied&state=", "Connexion Google annulée."},
             {"error=server_error&state=", "Google a refusé la demande (server_error)."},
         }) {
        const auto attempt = google->sign_in_async();
        const std::string own_state = each.query.ends_with("state=") ? state() : "";
        EXPECT_NE(browser.open(way_back() + each.query + own_state).find("Connexion interrompue"), std::string::npos);
        EXPECT_EQ(game.done(attempt).error, each.error);
    }

    // A code for another sign-in attempt doesn't match this attempt's verifier. Each code is valid only once.
    auto attempt = google->sign_in_async();
    // The browser stops at the redirection, so the test gets the code while the game never
    // receives it and goes on waiting.
    browser.follows = false;
    const std::string others = browser.sign_in(opened());
    browser.follows = true;
    const std::string others_code = decode_form(others.substr(others.find('?') + 1))["code"];
    auto next = google->sign_in_async();
    // A new Google attempt replaces the one that is waiting. The old one ends as superseded, so
    // that its caller can tell this from a failure.
    EXPECT_TRUE(game.done(attempt).superseded);
    run(0.1);
    // The state is the right one for this attempt, so the game accepts the redirection. The
    // foreign code is only refused when it is exchanged.
    browser.open(way_back() + encode_form({{"code", others_code}, {"state", state()}}));
    EXPECT_EQ(game.done(next).error, "Google a refusé l'échange du code (invalid_grant).");
    next = google->sign_in_async();
    browser.open(way_back() + encode_form({{"code", others_code}, {"state", state()}}));
    EXPECT_EQ(game.done(next).error, "Google a refusé l'échange du code (invalid_grant).");

    // The attempt has timed out, so the game no longer accepts the redirection.
    next = google->sign_in_async();
    run(181);
    EXPECT_EQ(game.done(next).error, "Délai dépassé : aucune réponse du navigateur.");
    game.tree.step(0);
    // The provider's page still works, but the browser finds the game's port closed when it is
    // sent back.
    EXPECT_EQ(browser.sign_in(opened()), "nobody is there");

    next = apple->sign_in_async();
    // Unlike Google, Apple refuses the second attempt and keeps the first, which is still able to
    // finish below.
    EXPECT_EQ(game.done(apple->sign_in_async()).error, "Une connexion Apple est déjà en cours.");
    // An empty name makes the browser answer no.
    browser.sign_in(opened(), "");
    EXPECT_EQ(game.done(next).error, "Connexion Apple annulée.");

    next = facebook->sign_in_async();
    run(1);
    // Opening the page sets `last_target`, to which the next line sends the answer. The clipboard
    // holds the code, as the game copies it.
    browser.open(opened());
    browser.open(browser.last_target, "answer=no&user_code=" + device.clipboard_text);
    EXPECT_EQ(game.done(next).error, "Connexion Facebook refusée.");
    next = facebook->sign_in_async();
    run(306);
    EXPECT_EQ(game.done(next).error, "Délai dépassé : le code n'a pas été validé à temps.");
}

TEST_F(ProvidersTest, FailuresOfTheConnectionAreToldApart)
{
    // Timeouts and unreachable servers have their own texts. Other failures show the number of the
    // error, which is 22 for EINVAL and 74 for EBADMSG on Linux.
    for (const auto& [error, text] : {std::pair(ETIMEDOUT, "Facebook n'a pas répondu à temps. Réessayez."),
             {ECONNREFUSED, "Facebook injoignable. Vérifiez votre connexion."},
             {EINVAL, "Appel Facebook impossible (22)."}, {EBADMSG, "Échec de l'appel à Facebook (transport 74)."}}) {
        game.network.answers = {{.error = error}};
        EXPECT_EQ(game.done(facebook->sign_in_async()).error, text);
    }
}

TEST_F(ProvidersTest, FacebookIsNotPolledTooFast)
{
    const auto attempt = facebook->sign_in_async();
    const Json slower = {{"error", {{"message", "slow"}, {"error_subcode", 1349172}}}};
    // One answer for the request of the code and four for the polls. Two polls are told to slow
    // down, the third gets no token yet, and the fourth gets it.
    game.network.answers = {{200, R"({"code":"c","user_code":"ABCD","interval":2,"verification_uri":"ftp://else"})"},
        {400, slower.dump()}, {400, slower.dump()}, {200, "{}"}, {200, R"({"access_token":"t"})"}};
    std::vector<double> moments;
    // Connected after the attempt has started, so the request for the code is not counted and four
    // polls remain.
    game.network.requested.connect([&] { moments.push_back(double(game.tree.clock().milliseconds()) / 1000); });
    EXPECT_EQ(game.done(attempt, 100).access_token, "t");
    // The address in the reply is ignored. The game opens the one from its own configuration and
    // adds the code.
    EXPECT_EQ(opened(), "http://inside/providers/facebook/device?user_code=ABCD");
    ASSERT_EQ(moments.size(), 4u);
    // The gaps fit an interval of 5 seconds that grows by 5 with each request to slow down: 5 + 5
    // = 10 after the first and 15 after the second. The shorter interval of 2 in the reply is not
    // followed, and the empty reply doesn't reset the 15.
    EXPECT_NEAR(moments[1] - moments[0], 10, 0.3);
    EXPECT_NEAR(moments[3] - moments[2], 15, 0.3);
}

// ---------------------------------------------------------------------------------------------------------------------

namespace {

// Offers one plugin that only records its calls, for example as `tgc_sign_in[]` without arguments.
// It never replies by itself, so the test chooses when and whether `answered` is emitted.
struct Plugins : NativePlugins {
    struct Plugin : NativePlugin {
        void call(std::string method, std::vector<Json> arguments) override
        {
            calls.push_back(method + Json(arguments).dump());
        }
        std::vector<std::string> calls;
    };
    NativePlugin* find(std::string_view name) override { return name == "TamoGameCenter" ? &plugin : nullptr; }
    Plugin plugin;
};

}

TEST_F(ProvidersTest, PluginsCanReplyLateOrNotAtAll)
{
    // Without plugins the service is unavailable. It is started again below, once they are
    // provided.
    EXPECT_FALSE(game.tree.start_service<GameCenterSignIn>().is_available());
    Plugins plugins;
    game.tree.provide_service<NativePlugins>(plugins);
    auto& center = game.tree.start_service<GameCenterSignIn>();
    auto attempt = center.sign_in_async();
    EXPECT_EQ(plugins.plugin.calls, std::vector<std::string>{"tgc_sign_in[]"});
    // The second attempt is refused at once, and the first still gets its reply afterwards.
    EXPECT_EQ(game.done(center.sign_in_async()).error, "Une connexion Game Center est déjà en cours.");
    plugins.plugin.answered.emit("tgc_sign_in_success", {{{"player_id", "p"}}});
    EXPECT_EQ(text_in(game.done(attempt).payload, "player_id"), "p");

    // The code for cancelling wins over the message. Otherwise the player sees the plugin's
    // message, or a general text if it is empty.
    for (const auto& [code, message, text] : std::vector<std::tuple<std::string, std::string, std::string>>{
             {"GKErrorCancelled", "x", "Connexion Game Center annulée."}, {"other", "Plus tard.", "Plus tard."},
             {"other", "", "Échec de la connexion Game Center."}}) {
        attempt = center.sign_in_async();
        plugins.plugin.answered.emit("tgc_sign_in_error", {code, message});
        EXPECT_EQ(game.done(attempt).error, text);
    }

    attempt = center.sign_in_async();
    std::string warning;
    const LogCapture log([&](LogLevel, const std::string& line) { warning = line; });
    // Just over the 150 seconds of the watchdog. The player gets a short text, while the log names
    // the service and the cause.
    run(151);
    EXPECT_EQ(game.done(attempt).error, "Délai dépassé. Réessayez.");
    EXPECT_EQ(warning, "GameCenterSignIn: flux bloqué relâché par le chien de garde (150 s).");
    attempt = center.sign_in_async();
    EXPECT_TRUE(attempt.is_running()) << "the next attempt can start";
}

// ---------------------------------------------------------------------------------------------------------------------

namespace {

/// Returns everything in these requests that must stay secret.
std::set<std::string> secrets_in(const std::vector<HttpRequest>& requests)
{
    std::set<std::string> found;
    for (const HttpRequest& request : requests) {
        // A body is either JSON or a form. If it can't be parsed as JSON, `call` is empty and the
        // body is read as a form.
        const Json call = parse_json(request.body).value_or(Json::object());
        const auto form = call.empty() ? decode_form(request.body) : std::map<std::string, std::string>();
        for (const char* name : {"token", "refresh_token", "password", "device", "code", "code_verifier",
                 "client_secret", "access_token"}) {
            found.insert(text_in(call, name));
            found.insert(form.contains(name) ? form.at(name) : "");
        }
        // Takes what follows the first space, so "Bearer abc" gives "abc". Without a space, `find`
        // returns `npos`, and `npos + 1` is 0, which takes the whole value.
        for (const auto& [name, value] : request.headers)
            if (name == "Authorization")
                found.insert(value.substr(value.find(' ') + 1));
    }
    // Missing fields were added as empty texts. They must go, because an empty text is found in
    // every log.
    found.erase("");
    return found;
}

}

TEST_F(ProvidersTest, SecretsAreNotLoggedOrLeftBehind)
{
    std::string log;
    const LogCapture capture([&](LogLevel, const std::string& line) { log += line + "\n"; });
    game.done(game.manager->ensure_online_ready_async());
    game.done(game.manager->signup_email_async("zoe@example.com", "un mot de passe"));
    // Failed attempts belong here too: this password is wrong, and the Google token further down
    // is forged. Neither may appear in the log.
    game.done(game.manager->login_email_async("zoe@example.com", "un autre mot"));
    const auto at_google = google->sign_in_async();
    browser.sign_in(opened());
    game.done(game.manager->link_google_async(game.done(at_google).id_token));
    const auto at_apple = apple->sign_in_async();
    browser.sign_in(opened());
    game.done(game.manager->authenticate_apple_async(game.done(at_apple).id_token));
    const auto at_facebook = facebook->sign_in_async();
    run(1);
    browser.open(opened());
    browser.open(browser.last_target, "answer=yes&name=zoe&user_code=" + device.clipboard_text);
    game.done(game.manager->authenticate_facebook_async(game.done(at_facebook).access_token));
    game.done(game.manager->authenticate_google_async("forged.by.somebody"));
    device.open_address("ftp://example.com/?code=secret-code");

    auto secrets = secrets_in(game.requests);
    // Added by hand, since this address goes to the device and not into one of the game's
    // requests.
    secrets.insert("secret-code");
    // Makes sure that secrets were really collected, as the loop would pass with an empty set.
    EXPECT_GT(secrets.size(), 15u);
    for (const std::string& secret : secrets)
        EXPECT_EQ(log.find(secret), std::string::npos) << secret << " must not be in the log:\n" << log;
    namespace fs = std::filesystem;
    int files = 0;
    for (const auto& entry : fs::recursive_directory_iterator(user_folder().path_of(""))) {
        files++;
        // Neither the group nor other users may have any access to the files and folders of the
        // player.
        EXPECT_EQ(entry.status().permissions() & (fs::perms::group_all | fs::perms::others_all), fs::perms::none)
            << entry.path();
    }
    // Without this, an empty folder would pass the loop unnoticed.
    EXPECT_GE(files, 2);
}

// ---------------------------------------------------------------------------------------------------------------------

TEST(Facebook, TheBackEndVerifiesTokensWithTheProvider)
{
    const FreshUserFolder folder;
    std::string fault;
    const auto host =
        Host::start({.folder = user_folder().path_of("facebook"), .is_development = true}, {}, open_modules, fault);
    ASSERT_TRUE(host) << fault;
    // The back end's parts are used inside a posted task, and the promise brings the results back.
    // Waiting for the future also keeps the captured variables alive until the task has set them.
    std::promise<std::pair<Json, std::string>> promise;
    host->post([&](BackEnd& back_end) {
        promise.set_value({*parse_config(back_end.part<Providers>().settings("")),
            back_end.part<IdentityTokens>().sign_for_tests(
                "facebook", {"zoe", ""}, back_end.clock.unix_seconds() + 60)});
    });
    const auto [settings, token] = promise.get_future().get();
    // The game's back end reaches the provider at the port of the first host. It reads this file
    // from its own folder, so the file is written before `direct` starts.
    Json game = {{"address", fmt::format("http://127.0.0.1:{}/providers/facebook/v19.0", host->port())},
        {"app_id", "ludo"}, {"app_secret", text_in(dictionary_in(settings, "facebook"), "client_token")}};
    user_folder().write_json("game/issuers/facebook.json", game);

    Direct direct({.folder = user_folder().path_of("game")});
    const auto sign_in = [&](const std::string& shown) {
        return direct.call("sign_in_provider", {{"provider", "facebook"}, {"token", shown}, {"create", true}});
    };
    const Json session = sign_in(token);
    EXPECT_EQ(direct.status, 200);
    // The same player at Facebook must lead to the same user, although `create` is true both
    // times.
    EXPECT_EQ(text_in(sign_in(token), "user_id"), text_in(session, "user_id"));
    sign_in(token + "x");
    EXPECT_EQ(direct.status, 401);
    EXPECT_EQ(owner_at_facebook(game, token), "zoe");
    // A genuine token issued for one app must not count for another, or any other app could sign
    // in its users here.
    game["app_id"] = "another game";
    EXPECT_EQ(owner_at_facebook(game, token), "");
}

TEST(Facebook, AReplyInSeveralPiecesIsReadCompletely)
{
    asio::io_context context;
    // Port 0 lets the system choose a free port, which is read back below for the address.
    Tcp::acceptor door(context, Tcp::endpoint(asio::ip::address_v4::loopback(), 0));
    std::thread facebook([&] {
        Tcp::socket visitor = door.accept();
        char request[1000];
        visitor.read_some(asio::buffer(request));
        // The JSON is cut in the middle, and the pauses make it likely that the pieces arrive
        // separately. There is no Content-Length, so the reply ends when `visitor` is destroyed
        // and the connection closes.
        for (const std::string piece : {"HTTP/1.1 200 OK\r\nContent-Type: application/json\r\n\r\n",
                 R"({"data": {"app_id": "ludo", )", R"("is_valid": true, "user_id": "zoe"}})"}) {
            asio::write(visitor, asio::buffer(piece));
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
        }
    });
    const std::string address = fmt::format("http://127.0.0.1:{}", door.local_endpoint().port());
    EXPECT_EQ(owner_at_facebook({{"address", address}, {"app_id", "ludo"}}, "a token"), "zoe");
    // A thread that is still joinable when it is destroyed would terminate the program.
    facebook.join();
}
