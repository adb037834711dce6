#include "server/accounts/identity_tokens.h"
#include "tests/server/direct.h"

static const std::string DEVICE = "a text that only this device knows";

TEST(Accounts, KnowADeviceAgain)
{
    Direct direct;
    const Json first = direct.call("sign_in_device", {{"device", DEVICE}});
    const Json again = direct.call("sign_in_device", {{"device", DEVICE}});
    EXPECT_EQ(first["user_id"], again["user_id"]);
    EXPECT_NE(first["token"], again["token"]);
    EXPECT_NE(direct.call("sign_in_device", {{"device", DEVICE + "!"}})["user_id"], first["user_id"]);
    const Json account = direct.call("read_account", {}, first["token"]);
    EXPECT_EQ(account["user"]["id"], first["user_id"]);
    EXPECT_EQ(account["user"]["display_name"], "");
}

TEST(Accounts, StoreNoTokenAsItIs)
{
    Direct direct;
    const Json session = direct.call("sign_in_device", {{"device", DEVICE}});
    for (const char* column : {"token", "refresh_token"})
        for (const std::string& stored :
            direct.back_end.database.all<std::string>(fmt::format("SELECT {} FROM sessions", column)))
            EXPECT_NE(stored, session[column].get<std::string>());
    EXPECT_NE(direct.back_end.database.first<std::string>("SELECT subject FROM proofs"), DEVICE);
}

TEST(Accounts, LetAGuestKeepWhatHeHasUnderAnEmail)
{
    Direct direct;
    const Json guest = direct.call("sign_in_device", {{"device", DEVICE}});
    const Json wish = {{"email", " Zoe@Example.com"}, {"password", "trois petits pions"}};
    direct.call("link_email", wish, guest["token"]);
    ASSERT_EQ(direct.status, 200);
    EXPECT_EQ(direct.call("sign_in_email", wish)["user_id"], guest["user_id"]);
    // Who only has the device does not get in any more.
    EXPECT_NE(direct.call("sign_in_device", {{"device", DEVICE}})["user_id"], guest["user_id"]);

    const std::string other = direct.sign_in("another text that is as long");
    const auto status_of = [&](const char* call, Json with, const std::string& token = "") {
        direct.call(call, with, token);
        return direct.status;
    };
    EXPECT_EQ(status_of("link_email", wish, other), 409);
    EXPECT_EQ(status_of("sign_in_email", {{"email", "zoe@example.com"}, {"password", "trois petits pains"}}), 401);
    EXPECT_EQ(status_of("sign_in_email", {{"email", "leo@example.com"}, {"password", "trois petits pions"}}), 404);
    EXPECT_EQ(status_of("sign_in_email", {{"email", "zoe"}, {"password", "trois petits pions"}}), 400);
}

TEST(Accounts, LetNobodyGuessAPassword)
{
    Direct direct({.sign_ins = {100, 100}});
    const Json right = {{"email", "zoe@example.com"}, {"password", "trois petits pions"}, {"create", true}};
    Json wrong = right;
    wrong["password"] = "quatre petits pions";
    direct.call("sign_in_email", right);
    int tries = 0;
    for (; direct.status != 429 && tries < 20; tries++)
        direct.call("sign_in_email", wrong);
    EXPECT_EQ(tries, 10);
    direct.call("sign_in_email", right);
    EXPECT_EQ(direct.status, 429);
    direct.address = "127.0.0.2"; // the player himself, elsewhere
    direct.call("sign_in_email", right);
    EXPECT_EQ(direct.status, 200);
}

TEST(Accounts, TakeAProvidersWordOnlyWhenItIsSigned)
{
    Direct direct({.is_development = true});
    const auto& issuer = direct.back_end.part<IdentityTokens>();
    const std::int64_t soon = direct.back_end.clock.unix_seconds() + 60;
    const auto sign_in = [&](const std::string& token, const char* provider = "google") {
        return direct.call("sign_in_provider", {{"provider", provider}, {"token", token}, {"create", true}});
    };
    const std::string token = issuer.sign_for_tests("google", {"zoe", "zoe@example.com"}, soon);
    const Json session = sign_in(token);
    ASSERT_EQ(direct.status, 200);
    EXPECT_EQ(sign_in(token)["user_id"], session["user_id"]);

    std::string forged = token;
    forged[token.find('.') + 5]++;
    const std::string elsewhere = IdentityTokens("", true).sign_for_tests("google", {"zoe", ""}, soon);
    for (const auto& [bad, provider] : std::vector<std::pair<std::string, const char*>>{{forged, "google"},
             {elsewhere, "google"}, {token, "apple"}, {token.substr(0, token.rfind('.') + 1), "google"},
             {"a.b.c", "google"}, {issuer.sign_for_tests("google", {"zoe", ""}, soon - 61), "google"}}) {
        sign_in(bad, provider);
        EXPECT_EQ(direct.status, 401) << bad;
    }
    Direct strict;
    strict.call("sign_in_provider", {{"provider", "google"}, {"token", token}, {"create", true}});
    EXPECT_EQ(strict.status, 401) << "only a back end under development knows the test issuer";

    direct.call("unlink_provider", {{"provider", "google"}, {"token", token}}, session["token"]);
    EXPECT_EQ(direct.status, 400) << "it is his only way in";
    direct.call("link_email", {{"email", "zoe@example.com"}, {"password", "trois petits pions"}}, session["token"]);
    direct.call("unlink_provider", {{"provider", "google"}, {"token", token}}, session["token"]);
    EXPECT_EQ(direct.status, 200);
}

TEST(Accounts, SessionsEndAndAreRenewed)
{
    Direct direct;
    const Json session = direct.call("sign_in_device", {{"device", DEVICE}});
    const auto is_signed_in = [&](const Json& token) {
        direct.call("read_account", {}, token);
        return direct.status == 200;
    };
    direct.back_end.step(25 * 3600);
    EXPECT_FALSE(is_signed_in(session["token"]));
    // The answer to the first wish gets lost; the player asks again with what he has.
    direct.call("renew_session", {{"refresh_token", session["refresh_token"]}});
    const Json renewed = direct.call("renew_session", {{"refresh_token", session["refresh_token"]}});
    EXPECT_TRUE(is_signed_in(renewed["token"]));
    direct.call("sign_out", {}, renewed["token"]);
    EXPECT_FALSE(is_signed_in(renewed["token"]));
    direct.call("renew_session", {{"refresh_token", session["refresh_token"]}});
    EXPECT_EQ(direct.status, 401);
}
