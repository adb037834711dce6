/*
 * Tests the service that knows the countries of players, against a real account server behind a
 * simulated network. Countries of others are requested by id, answered from a cache at once and
 * filled in by a later reply, while the player's own country is written to the account. The
 * fixture signs up a player and collects both change signals, and the tests compare them with the
 * requests sent.
 */
#include "game/connections/countries/open.h"
#include "game/connections/countries/player_country_manager.h"
#include "game/connections/friends/social_manager.h"
#include "game/connections/online/player_identity.h"
#include "server/accounts/accounts.h"
#include "tests/connections/online/online_game.h"

namespace {

struct PlayerCountriesTest : testing::Test {
    PlayerCountriesTest()
    {
        game.tree.start_service<PlayerIdentity>();
        game.tree.start_service<SocialManager>();
        // Opened after the services for identity and friends have started.
        open_countries(game.tree);
        countries = &service<PlayerCountryManager>();
        countries->country_changed.connect([this](const std::string& id) { changed.push_back(id); });
        countries->my_country_changed.connect([this] { own_changes++; });
        EXPECT_TRUE(game.done(game.manager->signup_email_async("zoe@example.com", "12345678")).ok);
    }
    void wait(double seconds)
    {
        // Advances in small steps, so that timers and replies are handled one after the other.
        for (double passed = 0; passed < seconds; passed += 0.05)
            game.tree.step(0.05);
    }
    int look_ups() const
    {
        return int(std::ranges::count_if(
            game.requests, [](const HttpRequest& request) { return request.address.ends_with("/call/read_users"); }));
    }
    // Returns the error, which is empty on success.
    std::string choose(const std::string& code) { return game.done(countries->set_my_country_async(code)).error; }

    OnlineGame game;
    PlayerCountryManager* countries;
    std::vector<std::string> changed;
    int own_changes = 0;
};

}

TEST_F(PlayerCountriesTest, AreFetchedInBatchesAndCached)
{
    std::vector<std::string> ids;
    auto& accounts = game.network.back_end().part<Accounts>();
    for (int i = 0; i < 10; i++)
        ids.push_back(accounts.create({"device", std::to_string(i)}));
    const auto ask_all = [&] {
        for (const std::string& id : ids)
            countries->country_for(id);
        wait(1);
    };
    // No account has this id. The missing result must be remembered as well, or the second round
    // would send another request.
    ids.push_back("nobody");
    ask_all();
    ask_all();
    EXPECT_EQ(look_ups(), 1);
    countries->learn(ids[0], "fr");
    // The same country as "fr" above, so no signal is expected. "XX" isn't a country and clears
    // the entry.
    countries->learn(ids[0], "FR");
    countries->learn(ids[0], "XX");
    EXPECT_EQ(changed, (std::vector{ids[0], ids[0]})) << "changed to France, then to no country";
    countries->learn(ids[0], "BE");
    wait(PlayerCountryManager::REF_TTL_MS / 1000 + 1);
    EXPECT_EQ(countries->country_for(ids[0]), "BE") << "the old value is used until the reply arrives";
    ask_all();
    // The expired entries, including the one just asked for, share one request.
    EXPECT_EQ(look_ups(), 2);
    // The account itself has no country, so the reply replaces the learned BE.
    EXPECT_EQ(countries->country_for(ids[0]), "");

    // Adds one entry more than the cache may hold. The clock moves a little before each one, so
    // that their ages differ and "player 0" is the oldest of them.
    for (int i = 0; i <= int(PlayerCountryManager::MAX_ENTRIES); i++) {
        game.tree.step(0.001);
        countries->learn(fmt::format("player {}", i), "CA");
    }
    EXPECT_EQ(countries->country_for("player 2000"), "CA");
    EXPECT_EQ(countries->country_for("player 0"), "") << "the oldest entries are forgotten";
}

TEST_F(PlayerCountriesTest, AreStoredInThePlayersAccount)
{
    const std::string me = game.manager->get_user_id();
    EXPECT_EQ(choose("xx"), "invalid_country");
    const auto first = countries->set_my_country_async("sn");
    // Refused at once, without a step, because the first change is still being saved.
    EXPECT_EQ(countries->set_my_country_async("FR").result().error, "busy");
    EXPECT_TRUE(game.done(first).ok);
    EXPECT_EQ(countries->country_for(me), "SN");
    EXPECT_EQ(changed, std::vector{me});
    EXPECT_EQ(own_changes, 1);
    const std::size_t requests = game.requests.size();
    EXPECT_EQ(choose("SN"), "");
    EXPECT_EQ(game.requests.size(), requests) << "the country is already chosen";

    countries->learn("max", "BE");
    game.done(game.manager->logout_async());
    EXPECT_EQ(countries->my_country(), "");
    EXPECT_EQ(own_changes, 2);
    // "max" comes from `learn` above; signing out adds no id here and only emits the signal for
    // the own country.
    EXPECT_EQ(changed, (std::vector<std::string>{me, "max"}));
    EXPECT_EQ(countries->country_for("max"), "BE") << "it belongs to another player";
    EXPECT_EQ(choose("FR"), "not_authenticated");
}
