/*
 * Checks which name the game shows for a player when several are known: the account's own name, a
 * remembered one, one the caller passes, or one generated from the id. The first two tests start
 * the identity service in a single game and change its account. The last one fills a match with
 * guests and a computer and asks for the names by seat and by user.
 */
#include "engine/base/translation.h"
#include "game/connections/online/matches/seat_names.h"
#include "game/connections/online/player_identity.h"
#include "server/accounts/accounts.h"
#include "tests/connections/online/match_table.h"

TEST(Names, FallBackFromTheAccountToCachedNamesToTheId)
{
    OnlineGame game;
    auto& identity = game.tree.start_service<PlayerIdentity>();
    EXPECT_EQ(identity.my_display_name(), "Joueur");
    // Without any name, the first four characters of the id are used in capitals: 3f9c0de1 becomes
    // 3F9C.
    EXPECT_EQ(identity.resolve("3f9c0de1"), "Joueur 3F9C");
    EXPECT_EQ(identity.resolve("3f9c0de1", "Naïm"), "Naïm") << "a name that the caller knows is used";
    // This also remembers the username. The empty name below doesn't erase it, and it then wins
    // over the name that the caller passes.
    EXPECT_EQ(identity.resolve_entry("3f9c0de1", "naim42", ""), "naim42");
    identity.remember("3f9c0de1", "");
    EXPECT_EQ(identity.resolve("3f9c0de1", "Naïm"), "naim42");

    int changes = 0;
    identity.identity_changed.connect([&] { changes++; });
    ASSERT_TRUE(game.done(game.manager->ensure_online_ready_async()));
    const std::string guest = game.manager->get_user_id();
    EXPECT_EQ(identity.my_display_name(), PlayerIdentity::generic_name(guest))
        << "the name that others see for a guest";
    ASSERT_TRUE(game.done(game.manager->set_display_name_async("Zoé")));
    EXPECT_GT(changes, 0);
    const std::string me = game.manager->get_user_id();
    // The account's own name wins even over a name remembered for the same id.
    identity.remember(me, "Somebody");
    EXPECT_EQ(identity.resolve(me, "Somebody"), "Zoé");

    game.done(game.manager->logout_async());
    EXPECT_EQ(identity.resolve("3f9c0de1"), "Joueur 3F9C") << "names are forgotten with the account";
    EXPECT_EQ(identity.my_display_name(), "Joueur");
}

TEST(Names, GeneratedNamesAreTheSameForEverybody)
{
    OnlineGame game;
    auto& identity = game.tree.start_service<PlayerIdentity>();
    ASSERT_TRUE(game.done(game.manager->signup_email_async("zoe@example.com", "12345678")).ok);
    game.done(identity.refresh_async());
    const std::string id = game.manager->get_user_id(), username = game.manager->get_account_username();
    const std::string name = game.network.back_end().part<Accounts>().find(id)->name();
    EXPECT_EQ(identity.my_display_name(), name) << "the name that notices use";
    game.done(game.manager->logout_async());
    // After the logout the account can't supply the name, so it has to follow from the id and the
    // username.
    EXPECT_EQ(identity.resolve_entry(id, username, ""), name) << "used in lists";
    EXPECT_EQ(identity.resolve(id, username), name) << "used beside messages";
    set_locale("en", "msgid \"Joueur\"\nmsgstr \"Player\"\n");
    // The first 6 bytes are "Joueur". The rest, with its space, stays the same in each language.
    EXPECT_EQ(identity.resolve(id, name), "Player" + name.substr(6));
    EXPECT_EQ(PlayerIdentity::translated(name), "Player" + name.substr(6)) << "used where only the name is known";
    // This begins like a generated name but isn't one, so it isn't translated.
    EXPECT_EQ(PlayerIdentity::translated("Joueur Zoé"), "Joueur Zoé");
    identity.remember(id, PlayerIdentity::translated(name));
    EXPECT_EQ(identity.resolve(id, "Zoé"), "Zoé") << "the player has chosen a name meanwhile";
    // The locale outlives this test, so it is set back for the tests that follow.
    set_locale("fr");
}

TEST(Names, GuestsAndComputersHaveGenericNamesInAMatch)
{
    MatchTable table(2);
    TablePlayer& player = *table.players[0];
    for (const auto& one : table.players) {
        one->tree.make_current();
        EXPECT_TRUE(table.done(*one, one->manager->find_quick_match_async(3)));
    }
    table.step(0.1, 100);
    player.tree.make_current();
    player.tree.start_service<PlayerIdentity>();
    const auto& names = player.tree.start_service<SeatNames>();
    for (const auto& one : table.players) {
        const std::string id = one->manager->get_user_id();
        EXPECT_EQ(names.name_of_user(id), PlayerIdentity::generic_name(id)) << "a guest has a generic name";
    }
    // Two people asked for a match of three, so the last seat, with index 2, belongs to a
    // computer.
    EXPECT_EQ(names.display_name(2), "Ordinateur");
    EXPECT_EQ(names.name_of_user(names.user_id(2)), "Ordinateur");
}
