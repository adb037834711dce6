/*
 * Sends calls to a back end inside the test process and judges the accounts by the status and the
 * JSON of each reply. Most tests sign in with a device's key, keep the returned tokens, and pass
 * them to later calls. Time passes when a test steps the back end, so days of expiry take no real
 * waiting. The tests of providers sign tokens with RSA keys of their own and, for fetching keys,
 * run a local web server that publishes them.
 */
#include "engine/base/base64.h"
#include "engine/files/folder.h"
#include "server/accounts/accounts.h"
#include "server/accounts/identity_tokens.h"
#include "server/base/pages.h"
#include "tests/engine/net/certificate.h"
#include "tests/server/direct.h"
#include <openssl/evp.h>
#include <openssl/rsa.h>

static const std::string DEVICE = "a text that only this device knows";

// The key decides the account and each sign-in gives a new token. One more character in the key
// already leads to a different account.
TEST(Accounts, ADeviceReturnsToItsAccount)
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

TEST(Accounts, NamesMustBeReadable)
{
    Direct direct;
    const std::string token = direct.sign_in(DEVICE);
    // The status of the update is ignored on purpose: reading the name back shows a refused wish
    // as the name that was there before.
    const auto name_after = [&](const std::string& wish) {
        direct.call("update_account", {{"display_name", wish}}, token);
        return text_in(direct.call("read_account", {}, token)["user"], "display_name");
    };
    // The family is three emojis held together by invisible joiners, so such characters are
    // accepted within a visible name. The last name has 20 characters.
    for (const char* name : {"Zoé", "👨‍👩‍👧", "ゾエ", "?", "Léa et Hugo, de Lyon"})
        EXPECT_EQ(name_after(name), name);
    // Spaces at both ends are removed before the length counts: the wish has 26 characters, the
    // stored name 19. This name is also what the refused wishes below must leave in place.
    EXPECT_EQ(name_after("   Barthélemy le Grand    "), "Barthélemy le Grand");
    // Most of these consist of spaces or characters that draw nothing. The last one is visible but
    // has 22 characters.
    for (const char* name : {"", "   ", "\u00A0\u3000", "\u200B", "\u200D\uFE0F", "\u3164", "\u2800 \u2800", "\u00AD",
             "Barthélemy le Grand II"})
        EXPECT_EQ(name_after(name), "Barthélemy le Grand") << '"' << name << '"';
}

TEST(Accounts, TokensAreStoredHashed)
{
    Direct direct;
    const Json session = direct.call("sign_in_device", {{"device", DEVICE}});
    // The columns are named like the fields of the reply, so one name selects both the stored and
    // the issued value.
    for (const char* column : {"token", "refresh_token"})
        for (const std::string& stored :
            direct.back_end.database.all<std::string>(fmt::format("SELECT {} FROM sessions", column)))
            EXPECT_NE(stored, session[column].get<std::string>());
    // The device's key works like a password, so it must not be readable in the table of proofs
    // either.
    EXPECT_NE(direct.back_end.database.first<std::string>("SELECT subject FROM proofs"), DEVICE);
}

TEST(Accounts, AGuestKeepsTheAccountWhenAddingAnEmail)
{
    Direct direct;
    const Json guest = direct.call("sign_in_device", {{"device", DEVICE}});
    const Json wish = {{"email", " Zoe@Example.com"}, {"password", "trois petits pions"}};
    direct.call("link_email", wish, guest["token"]);
    ASSERT_EQ(direct.status, 200);
    EXPECT_EQ(direct.call("sign_in_email", wish)["user_id"], guest["user_id"]);
    // The device's key stays valid until the game has shown that it saved the new one.
    const auto of_device = [&] { return direct.call("sign_in_device", {{"device", DEVICE}})["user_id"]; };
    EXPECT_EQ(of_device(), guest["user_id"]);
    // Sending the new refresh token together with the device's key is what proves that the game
    // saved the session. From then on the key no longer leads to this account, and signing in with
    // it gives another one.
    direct.call("renew_session", {{"refresh_token", guest["refresh_token"]}, {"device", DEVICE}});
    EXPECT_NE(of_device(), guest["user_id"]);
    // The password can only be changed by somebody who knows it, even with a valid session.
    Json other_password = wish;
    other_password["password"] = "quatre petits pions";
    direct.call("link_email", other_password, guest["token"]);
    EXPECT_EQ(direct.status, 401);
    // Linking the same address again with the right password succeeds, so a game can repeat the
    // call after a lost reply.
    direct.call("link_email", wish, guest["token"]);
    EXPECT_EQ(direct.status, 200);

    // A second guest, who has a valid session but no claim to the address.
    const std::string other = direct.sign_in("another text that is as long");
    const auto status_of = [&](const char* call, Json with, const std::string& token = "") {
        direct.call(call, with, token);
        return direct.status;
    };
    // Each status tells the game something different: 409 for an address that belongs to another
    // account, 401 for a wrong password, 404 for an unknown address when "create" is not set, and
    // 400 for text that is no address.
    EXPECT_EQ(status_of("link_email", wish, other), 409);
    EXPECT_EQ(status_of("sign_in_email", {{"email", "zoe@example.com"}, {"password", "trois petits pains"}}), 401);
    EXPECT_EQ(status_of("sign_in_email", {{"email", "leo@example.com"}, {"password", "trois petits pions"}}), 404);
    EXPECT_EQ(status_of("sign_in_email", {{"email", "zoe"}, {"password", "trois petits pions"}}), 400);
}

// A backup from before the address was linked knows the device but not the email. If renewing gave
// up the device's key in that state, no way into the account would be left.
TEST(Accounts, AGuestWhoseAccountIsMissingInABackupKeepsTheProgress)
{
    Direct direct;
    const Json guest = direct.call("sign_in_device", {{"device", DEVICE}});
    direct.call("link_email", {{"email", "zoe@example.com"}, {"password", "trois petits pions"}}, guest["token"]);
    // Calls the module directly, because this state cannot come from the player's own calls here.
    direct.back_end.part<Accounts>().unlink(guest["user_id"], {"email", "zoe@example.com"}); // as if restored
    // The same call released the device's key in the previous test. Here it has to fail without
    // touching the key, which the last line checks by signing in with it.
    direct.call("renew_session", {{"refresh_token", guest["refresh_token"]}, {"device", DEVICE}});
    EXPECT_EQ(direct.status, 401) << "the game must not show an account that no longer exists";
    EXPECT_EQ(direct.call("sign_in_device", {{"device", DEVICE}})["user_id"], guest["user_id"]);
}

TEST(Accounts, PasswordsCannotBeGuessed)
{
    // The general limits on sign-ins are set high, so that they don't end the loop before the
    // limit on wrong passwords does.
    Direct direct({.sign_ins = {100, 100}});
    const Json right = {{"email", "zoe@example.com"}, {"password", "trois petits pions"}, {"create", true}};
    Json wrong = right;
    wrong["password"] = "quatre petits pions";
    direct.call("sign_in_email", right);
    int tries = 0;
    // The count rises after each call, so the refused call is included: 10 means that the tenth
    // wrong password was answered with 429. The bound of 20 ends the loop if no limit takes
    // effect.
    for (; direct.status != 429 && tries < 20; tries++)
        direct.call("sign_in_email", wrong);
    EXPECT_EQ(tries, 10);
    // Even the right password is refused now. Otherwise, the reply would still tell which guess
    // was right.
    direct.call("sign_in_email", right);
    EXPECT_EQ(direct.status, 429);
    // The block must not cover the account as a whole, or anybody could lock a player out by
    // entering wrong passwords.
    direct.address = "127.0.0.2"; // the player, on another network
    direct.call("sign_in_email", right);
    EXPECT_EQ(direct.status, 200);
}

TEST(Accounts, AttemptsOfGuestsAreLimited)
{
    Direct direct({.sign_ins = {5, 30}});
    const std::string token = direct.sign_in(DEVICE);
    int tries = 0;
    // Each call names a different address, so the limit cannot depend on the address alone. The
    // count includes the refused call: ten attempts pass and the eleventh gets 429.
    for (; direct.status != 429 && tries < 20; tries++)
        direct.call(
            "link_email", {{"email", fmt::format("{}@example.com", tries)}, {"password", "trois petits pions"}}, token);
    EXPECT_EQ(tries, 11);
    // Each player keeps the newest sessions. New accounts are limited more strictly than sign-ins.
    for (int i = 0; i < 12; i++)
        direct.sign_in(DEVICE);
    EXPECT_EQ(direct.back_end.database.first<int>("SELECT COUNT(*) FROM sessions"), Accounts::MOST_SESSIONS);
    // Sixty unknown devices arrive one second apart. Fewer than 40 accounts may exist afterwards,
    // so part of these sign-ins must have been refused.
    for (int i = 0; i < 60; i++) {
        direct.back_end.step(1);
        direct.sign_in(fmt::format("a text that only device {} knows", i));
    }
    EXPECT_LT(*direct.back_end.database.first<int>("SELECT COUNT(*) FROM users"), 40);
    // The limit on new accounts must not keep out a device that already has one.
    EXPECT_FALSE(direct.sign_in(DEVICE).empty());
}

TEST(Accounts, UnsignedTokensAreRefused)
{
    // Development mode makes the back end accept tokens from its test issuer, which stands in for
    // the real providers.
    Direct direct({.is_development = true});
    const auto& issuer = direct.back_end.part<IdentityTokens>();
    // The token is valid for another 60 seconds. Subtracting 61 further down therefore gives one
    // that expired a second ago.
    const std::int64_t soon = direct.back_end.clock.unix_seconds() + 60;
    const auto sign_in = [&](const std::string& token, const char* provider = "google") {
        return direct.call("sign_in_provider", {{"provider", provider}, {"token", token}, {"create", true}});
    };
    const std::string token = issuer.sign_for_tests("google", {"zoe", "zoe@example.com"}, soon);
    const Json session = sign_in(token);
    ASSERT_EQ(direct.status, 200);
    EXPECT_EQ(sign_in(token)["user_id"], session["user_id"]);

    std::string forged = token;
    // Changes the fifth character after the first dot, which lies in the claims, and keeps the old
    // signature.
    forged[token.find('.') + 5]++;
    // A separate object signs for the same player and the same time, so the signature is the only
    // reason to refuse this token.
    const std::string elsewhere = IdentityTokens("", true).sign_for_tests("google", {"zoe", ""}, soon);
    // Besides the two tokens above: a valid token presented for another provider, one whose
    // signature is cut off after the last dot, one that is no token at all, and an expired one.
    for (const auto& [bad, provider] : std::vector<std::pair<std::string, const char*>>{{forged, "google"},
             {elsewhere, "google"}, {token, "apple"}, {token.substr(0, token.rfind('.') + 1), "google"},
             {"a.b.c", "google"}, {issuer.sign_for_tests("google", {"zoe", ""}, soon - 61), "google"}}) {
        sign_in(bad, provider);
        EXPECT_EQ(direct.status, 401) << bad;
    }
    Direct strict;
    strict.call("sign_in_provider", {{"provider", "google"}, {"token", token}, {"create", true}});
    EXPECT_EQ(strict.status, 401) << "only a back end in development mode accepts the test issuer";

    // Removing the last way to sign in would make the account unreachable. Once an email is
    // linked, the same call succeeds.
    direct.call("unlink_provider", {{"provider", "google"}, {"token", token}}, session["token"]);
    EXPECT_EQ(direct.status, 400) << "this is the only way to sign in";
    direct.call("link_email", {{"email", "zoe@example.com"}, {"password", "trois petits pions"}}, session["token"]);
    direct.call("unlink_provider", {{"provider", "google"}, {"token", token}}, session["token"]);
    EXPECT_EQ(direct.status, 200);
}

namespace {

/// Imitates a real provider, with a key of its own.
struct Provider {
    // The object owns the key and frees it in its destructor, so it must be passed by reference
    // and not copied.
    EVP_PKEY* const key = EVP_RSA_gen(2048);
    ~Provider() { EVP_PKEY_free(key); }

    // Returns a part of the public key, "n" or "e", as base64 of its big-endian bytes, the form
    // used in published key lists. The usual exponent 65537 has the bytes 01 00 01 and becomes
    // "AQAB".
    std::string number(const char* name) const
    {
        BIGNUM* value = nullptr;
        // OpenSSL allocates the number because the pointer is null, so it has to be freed here.
        EVP_PKEY_get_bn_param(key, name, &value);
        std::string bytes(std::size_t(BN_num_bytes(value)), '\0');
        BN_bn2bin(value, reinterpret_cast<unsigned char*>(bytes.data()));
        BN_free(value);
        return to_base64(bytes, Base64::IN_ADDRESSES);
    }
    std::string sign(const std::string& text) const
    {
        EVP_MD_CTX* const work = EVP_MD_CTX_new();
        // A signature is as long as the key: 2048 bits are 256 bytes. The call below reads this
        // variable as the size of the buffer and writes the used length back.
        std::size_t size = 256;
        std::string signature(size, '\0');
        EVP_DigestSignInit(work, nullptr, EVP_sha256(), nullptr, key);
        EVP_DigestSign(work, reinterpret_cast<unsigned char*>(signature.data()), &size,
            reinterpret_cast<const unsigned char*>(text.data()), text.size());
        EVP_MD_CTX_free(work);
        return signature;
    }
    std::string token(const char* kid, const Json& claims) const
    {
        // The signature covers both encoded parts and the dot between them, so it has to be made
        // from this text and not from the JSON.
        const std::string text = to_base64(Json{{"alg", "RS256"}, {"kid", kid}}.dump(), Base64::IN_ADDRESSES) + "."
            + to_base64(claims.dump(), Base64::IN_ADDRESSES);
        return text + "." + to_base64(sign(text), Base64::IN_ADDRESSES);
    }
    /// Returns the provider's record as a back end stores it, in `issuers/NAME.json`.
    Json record(const char* issuer, const char* audience, const char* kid) const
    {
        // The additional braces around the key make "keys" a list with a single object.
        return {{"issuer", issuer}, {"audience", audience},
            {"keys", {{{"kid", kid}, {"n", number("n")}, {"e", number("e")}}}}};
    }
};

}

TEST(Accounts, TokensOfProvidersAreVerified)
{
    const FreshUserFolder folder;
    const Provider provider;
    user_folder().write_json("google.json", provider.record("https://google", "ludo", "k1"));
    // Proofs of this kind name their key by an address, so the address takes the place of the
    // key's id.
    user_folder().write_json("game_center.json", provider.record("", "org.ludo", "https://apple/key.cer"));
    IdentityTokens tokens(user_folder().path_of(""), false);

    const auto token = [&](const Json& claims) { return provider.token("k1", claims); };
    const Json claims = {{"iss", "https://google"}, {"aud", "ludo"}, {"sub", "zoe"}, {"exp", 1060}};
    // The token expires at 1060. It is valid at 1000 and already refused at 1060 itself, so the
    // last valid second is 1059.
    EXPECT_EQ(tokens.check("google", token(claims), 1000)->subject, "zoe");
    EXPECT_FALSE(tokens.check("google", token(claims), 1060)) << "the token has expired";
    Json others = claims;
    // A token that the same provider signed for another game must not open an account here.
    others["aud"] = "another game";
    EXPECT_FALSE(tokens.check("google", token(others), 1000));

    // The signed time is a big-endian number of 8 bytes in milliseconds: 0x0F4240 is 1,000,000, or
    // second 1000. The length must be given, as the text would otherwise end at its first zero
    // byte.
    const std::string moment{"\0\0\0\0\0\x0F\x42\x40", 8}; // 1,000,000
    // The signature covers the player, the game, the time and the salt, joined in this order
    // without separators. The fields of the proof are in a different order.
    IdentityTokens::GameCenterProof proof{"org.ludo", "G:1", "https://apple/key.cer", to_base64("salt"),
        to_base64(provider.sign("G:1org.ludo" + moment + "salt")), "1000000"};
    EXPECT_EQ(tokens.check(proof, 1000)->subject, "G:1");
    EXPECT_FALSE(tokens.check(proof, 9000)) << "the proof is too old";
    // The signature was made for "G:1", so changing the player alone must invalidate the proof.
    proof.player_id = "G:2";
    EXPECT_FALSE(tokens.check(proof, 1000));
}

namespace {

/// Publishes the provider's keys.
struct Publisher final : Pages {
    Page answer(const PageRequest& request) override
    {
        // An empty list also gives 404, which lets the test imitate a provider that sends no keys.
        return request.target == "/keys" && !list.empty() ? Page{.text = list, .type = "application/json"} : Page{404};
    }
    // Static because the host creates the publisher itself, and the test changes the list while
    // the host is running.
    static inline std::string list;
};

}

TEST(Accounts, NewKeysAreFetchedOnlyFromTheirProvider)
{
    const FreshUserFolder folder;
    write_certificate(user_folder());
    const std::filesystem::path mine = user_folder().path_of("mine");
    // The key of the first is in the record on disk, the key of the second is only published by
    // the host.
    const Provider former, next;
    std::string fault;
    auto host = Host::start(
        {.folder = user_folder().path_of("provider")},
        {.certificate = user_folder().path_of("chain.pem"), .private_key = user_folder().path_of("key.pem")},
        [](BackEnd& back_end) { back_end.provide<Pages>(back_end.start<Publisher>()); }, fault);
    ASSERT_TRUE(host) << fault;
    Publisher::list = next.record("", "", "k2").dump();
    Json record = former.record("https://google", "ludo", "k1");
    // Writes the record anew with key "k1", whatever keys were loaded before. The address can only
    // be completed now because the host's port is known after its start.
    const auto write = [&](const std::string& scheme, const char* machine) {
        record["keys_address"] = fmt::format("{}://{}:{}/keys", scheme, machine, host->port());
        user_folder().write_json("mine/issuers/google.json", record);
    };
    // Signs a new token for each attempt. Its end follows the back end's clock, which the steps
    // below move by minutes.
    const auto may_enter = [](Direct& direct, const Provider& provider, const char* key) {
        direct.call("sign_in_provider",
            {{"provider", "google"}, {"create", true},
                {"token",
                    provider.token(key,
                        {{"iss", "https://google"}, {"aud", "ludo"}, {"sub", "zoe"},
                            {"exp", direct.back_end.clock.unix_seconds() + 60}})}});
        return direct.status == 200;
    };

    // Each case differs in one point from the setup that works below: the file of authorities, the
    // name of the machine, or the encryption.
    for (const auto& [scheme, machine, authority] : {std::tuple{"https", "localhost", "nobody.pem"},
             {"https", "127.0.0.1", "chain.pem"}, {"http", "localhost", "chain.pem"}}) {
        // OpenSSL takes its authorities from this file, so the variable is set before the back end
        // is created.
        setenv("SSL_CERT_FILE", user_folder().path_of(authority).c_str(), true);
        write(scheme, machine);
        Direct direct({.folder = mine});
        // Gives the back end two seconds to try the address before the keys are judged.
        direct.back_end.step(2);
        EXPECT_FALSE(may_enter(direct, next, "k2")) << "keys from an unverified server are not used";
        EXPECT_TRUE(may_enter(direct, former, "k1")) << "known keys stay valid";
    }

    setenv("SSL_CERT_FILE", user_folder().path_of("chain.pem").c_str(), true);
    write("https", "localhost");
    {
        Direct direct({.folder = mine});
        direct.back_end.step(2);
        EXPECT_TRUE(may_enter(direct, next, "k2"));
        EXPECT_FALSE(may_enter(direct, former, "k1")) << "the provider no longer publishes this key";
        Json keys = former.record("", "", "k3");
        // A key of another type must be skipped without losing "k3" from the same list.
        keys["keys"].push_back({{"kid", "k4"}, {"kty", "EC"}, {"x", "of another kind"}});
        Publisher::list = keys.dump();
        direct.back_end.step(301);
        // The first attempt fails because "k3" is not known yet, but it causes the load from which
        // the second one benefits.
        EXPECT_FALSE(may_enter(direct, former, "k3"));
        EXPECT_TRUE(may_enter(direct, former, "k3")) << "an unknown key makes the back end load the list again";
        // The id is a number and the key itself is absent, so this list contains nothing usable.
        // The attempt with the unknown "k2" makes the back end load it, and "k3" must survive
        // that.
        Publisher::list = "{\"keys\": [{\"kid\": 7}]}";
        direct.back_end.step(301);
        EXPECT_FALSE(may_enter(direct, next, "k2"));
        EXPECT_TRUE(may_enter(direct, former, "k3"));
    }
    Publisher::list.clear();
    // This back end is new and the provider sends nothing. The test never wrote "k3" to the
    // record, so the key must have been saved in the folder by the previous back end.
    Direct direct({.folder = mine});
    direct.back_end.step(2);
    EXPECT_TRUE(may_enter(direct, former, "k3")) << "the last known keys stay valid if the provider sends none";
    // The variable belongs to the whole process and would affect later tests.
    unsetenv("SSL_CERT_FILE");
}

TEST(Accounts, SessionsExpireAndAreRenewed)
{
    Direct direct;
    const Json session = direct.call("sign_in_device", {{"device", DEVICE}});
    const auto is_signed_in = [&](const Json& token) {
        direct.call("read_account", {}, token);
        return direct.status == 200;
    };
    // After 25 hours the token has expired, while the refresh token still works.
    direct.back_end.step(25 * 3600);
    EXPECT_FALSE(is_signed_in(session["token"]));
    // The first reply is lost, so the game repeats the call with the same token.
    direct.call("renew_session", {{"refresh_token", session["refresh_token"]}});
    const Json renewed = direct.call("renew_session", {{"refresh_token", session["refresh_token"]}});
    EXPECT_TRUE(is_signed_in(renewed["token"]));
    // Renewing again must not end the token of the previous renewal at once. It is still accepted
    // now, but no longer after 61 seconds.
    direct.call("renew_session", {{"refresh_token", session["refresh_token"]}});
    EXPECT_TRUE(is_signed_in(renewed["token"])) << "other calls may still be using the previous session";
    direct.back_end.step(61);
    EXPECT_FALSE(is_signed_in(renewed["token"]));
    // The first refresh token is used for the fourth time here. Signing out ends the whole
    // session, so afterwards it is refused as well.
    const Json last = direct.call("renew_session", {{"refresh_token", session["refresh_token"]}});
    direct.call("sign_out", {}, last["token"]);
    EXPECT_FALSE(is_signed_in(last["token"]));
    direct.call("renew_session", {{"refresh_token", session["refresh_token"]}});
    EXPECT_EQ(direct.status, 401);
}

TEST(Accounts, ExpiredSessionsCannotBeRenewed)
{
    constexpr double DAY = 24 * 3600;
    Direct direct;
    const Json session = direct.call("sign_in_device", {{"device", DEVICE}});
    direct.back_end.step(2 * DAY);
    // The session ends in the present second while its row still exists, so the renewal has to
    // compare the times itself.
    direct.back_end.database.run("UPDATE sessions SET refresh_expires_at = $1", direct.back_end.clock.unix_seconds());
    direct.call("renew_session", {{"refresh_token", session["refresh_token"]}});
    EXPECT_EQ(direct.status, 401) << "although expired sessions are only deleted once an hour";
}

TEST(Accounts, SessionsSurviveATemporarilyWrongClock)
{
    constexpr std::int64_t HOUR = 3600, DAY = 24 * HOUR;
    Direct direct;
    const Json session = direct.call("sign_in_device", {{"device", DEVICE}});
    Clock& clock = direct.back_end.clock;
    // Moves the time of day without letting time pass, as a wrongly set clock would. Stepping the
    // back end lets time pass.
    const auto turn_clock = [&](std::int64_t seconds) {
        clock.set_unix_milliseconds(clock.unix_milliseconds() + seconds * 1000);
    };
    // Looks into the table directly, because a renewal would itself prolong the session.
    const auto is_kept = [&] { return *direct.back_end.database.first<int>("SELECT COUNT(*) FROM sessions") > 0; };
    const auto can_be_renewed = [&] {
        direct.call("renew_session", {{"refresh_token", session["refresh_token"]}});
        return direct.status == 200;
    };
    direct.back_end.step(double(2 * DAY));
    turn_clock(100 * DAY);
    EXPECT_TRUE(can_be_renewed()) << "games forget their account if this is refused";
    turn_clock(-100 * DAY);
    EXPECT_TRUE(can_be_renewed());
    turn_clock(100 * DAY);
    // Two hours are enough for the hourly deletion to run while the clock is 100 days ahead.
    direct.back_end.step(2.0 * HOUR);
    EXPECT_TRUE(is_kept());
    turn_clock(-100 * DAY);
    // Since the last renewal, 80 days and 2 hours have really passed here and the session must
    // exist. After 11 more days, at 91 days and 2 hours, it must be gone.
    direct.back_end.step(double(80 * DAY));
    EXPECT_TRUE(is_kept());
    direct.back_end.step(double(11 * DAY));
    EXPECT_FALSE(is_kept());
}

// No back end runs for a full day, so the age of a session must not depend on one long run. All
// four share a folder, and each pass of the loop is a restart.
TEST(Accounts, SessionsExpireDespiteDailyRestarts)
{
    constexpr std::int64_t HOUR = 3600, DAY = 24 * HOUR;
    const FreshUserFolder folder;
    Json session;
    std::int64_t now_ms = 0;
    for (const int days : {0, 91, 92, 93}) {
        Direct direct({.folder = user_folder().path_of("")});
        Clock& clock = direct.back_end.clock;
        if (days == 0) {
            session = direct.call("sign_in_device", {{"device", DEVICE}});
            now_ms = clock.unix_milliseconds();
        }
        // Days count from the first start, so the passes begin on days 0, 91, 92 and 93.
        clock.set_unix_milliseconds(now_ms + days * DAY * 1000);
        direct.back_end.step(23.0 * HOUR);
        if (days == 93)
            direct.call("renew_session", {{"refresh_token", session["refresh_token"]}});
        // No call is made on days 91 and 92, so the status stays 0. The renewal on day 93 comes
        // too late.
        EXPECT_EQ(direct.status, days == 0 ? 200 : days == 93 ? 401 : 0);
    }
}

TEST(Accounts, TheBackEndCanEndWhileAPasswordIsChecked)
{
    struct : Background {
        // Drops the work and both functions, so the password check never finishes.
        void run(Kind, std::function<void()>, std::function<void()>) override { }
    } slow;
    // Declared after the background, and therefore destroyed before it, with the call still
    // waiting for its answer.
    BackEnd back_end({}, &slow);
    open_modules(back_end);
    const Json account{{"email", "zoe@example.com"}, {"password", "a long password"}, {"create", true}};
    back_end.calls.take({"sign_in_email", account.dump(), "", "", "192.0.2.1"}, [](int, const std::string&) { });
}
