/*
 * Opens profile pages as their owner, as a guest and as another player, and checks which texts and
 * buttons they show. Pages adds players with the needed modules, visits a page and searches its
 * labels and buttons. Finished matches aren't played: _play() reports their facts directly to the
 * back end, so a page has to load them when it is visited. Several players can be open at once,
 * which lets a test change something in one game and look for it in another.
 */
#include "game/community/profile/account_card.h"
#include "game/community/profile/open.h"
#include "game/community/profile/own_profile.h"
#include "game/community/profile/profile_screen.h"
#include "game/community/standings/matches/match_row.h"
#include "game/community/standings/open.h"
#include "game/connections/countries/open.h"
#include "game/home/accounts/open.h"
#include "game/interface/widgets/dialogs/confirm_modal.h"
#include "server/matches/match_extra.h"
#include "tests/community/lobby/gathering.h"

namespace {

// Players must come from come() before visit() is used, since it opens the modules in their tree.
struct Pages : Gathering {
    Home& come(const std::string& name, bool is_guest = false)
    {
        Home& home = add(name, is_guest);
        home.tree.make_current();
        open_countries(home.tree);
        open_standings(home.tree);
        open_accounts(home.tree);
        open_profile(home.tree);
        return home;
    }
    /// Opens the profile page of a player. Without an id, it is the player's own page.
    void visit(Home& home, const std::string& user_id = "")
    {
        home.tree.make_current();
        // The id is static and thus shared by the games of all players, so it is set directly
        // before the page is opened.
        ProfileDoor::pending_user_id = user_id;
        home.nav->push(std::string(ProfileDoor::SCENE));
        run(1);
        // While time passes, the games of other players run too, so this player's tree is made
        // current again for the calls that follow.
        home.tree.make_current();
    }
    // The whole text of a label must match, not a part of it, and hidden labels don't count.
    // Dialogs outside the current scene aren't searched.
    static bool reads(const Home& home, std::string_view text)
    {
        return std::ranges::any_of(home.tree.current_scene()->all<Label>(),
            [&](const Label* label) { return label->is_shown() && label->shown_text() == text; });
    }
    // A button that is missing and one that is hidden both give false.
    static bool offers(const Home& home, std::string_view button)
    {
        auto* found = home.tree.current_scene()->find<Button>(button);
        return found && found->is_shown();
    }
};

}

/// Records a finished match of two players.
static void _play(Home& winner, Home& loser, const char* id)
{
    // Each match needs an id of its own, so the tests count on with "a", "b" and so on. The winner
    // always has seat 0 and place 1.
    MatchFacts match{.id = id, .mode = "quick", .began_at_ms = 1, .ended_at_ms = 2};
    match.players = {{.user_id = winner.manager->get_user_id(), .seat = 0, .place = 1, .turns = 9},
        {.user_id = loser.manager->get_user_id(), .seat = 1, .place = 2, .turns = 9}};
    BackEnd& back_end = winner.network->back_end();
    // All extras learn of the match within one call, which has to end with a reply.
    back_end.calls.together([&] {
        for (MatchExtra* extra : back_end.all<MatchExtra>())
            extra->ended(match);
        return Reply();
    });
}

TEST_F(Pages, GuestsAreAskedToCreateAnAccount)
{
    Home& home = come("Zoé", true);
    visit(home);
    EXPECT_TRUE(reads(home, "Connecte-toi pour suivre tes statistiques."));
    EXPECT_TRUE(reads(home, "Connecte-toi pour retrouver tes parties."));
    EXPECT_FALSE(reads(home, "Victoires"));
    EXPECT_FALSE(offers(home, "LogoutButton"));
    EXPECT_EQ(home.part<Button>("PrimaryButton").text(), "Créer un compte");
    press(home, "PrimaryButton");
    EXPECT_EQ(home.nav->current_scene_path(), AccountDoor::SCENE);
}

TEST_F(Pages, ShowThePlayersOwnStatisticsMatchesAndFriends)
{
    Home &zoe = come("Zoé"), &naim = come("Naïm");
    befriend(zoe, naim);
    // Naïm wins three matches and loses the fourth, so his page shows 4 matches, 3 victories and 3
    // / 4 = 75,0 %. With the fifth match below, it is 4 / 5 = 80,0 %.
    for (const char* match : {"a", "b", "c"})
        _play(naim, zoe, match);
    _play(zoe, naim, "d");
    visit(naim);
    for (const char* text : {"4", "3", "75,0 %", "Voir tout l'historique"})
        EXPECT_TRUE(reads(naim, text)) << text;
    EXPECT_EQ(naim.tree.current_scene()->all<MatchRow>().size(), OwnProfile::RECENT_GAMES_SHOWN);
    naim.choose("Tabs", 1);
    // The first tab shows just the recent matches, while this one lists all four.
    EXPECT_EQ(naim.tree.current_scene()->all<MatchRow>().size(), 4u);
    naim.nav->back_requested();
    run(1);
    _play(naim, zoe, "e");
    visit(naim);
    EXPECT_TRUE(reads(naim, "80,0 %")) << "the new match is loaded although the player was not told of its end";
    naim.choose("Tabs", 2);
    EXPECT_TRUE(reads(naim, "Zoé"));
    EXPECT_TRUE(reads(naim, "En ligne"));

    const auto leaving = naim.manager->logout_async();
    run(1);
    naim.tree.make_current();
    EXPECT_TRUE(leaving.is_done());
    for (const char* text : {"Naïm", "Zoé", "80,0 %"})
        EXPECT_FALSE(reads(naim, text)) << text << " belongs to the account that signed out";
}

TEST_F(Pages, FitSmallPhonesInLandscape)
{
    Home& home = come("Zoé");
    // come() doesn't open the inventory module, so an empty Control is registered under the path
    // of its scene.
    scenes::add<Control>(InventoryDoor::SCENE);
    for (const Vec2 window : {Vec2(568, 320), {640, 360}, {667, 375}}) {
        // The window gets its size before the visit, so each page is built for it. At 568 × 320,
        // for example, the button must end at 568 or further left.
        home.hold(window);
        visit(home);
        EXPECT_LE(home.part("PrimaryButton").interface_rect().end().x, window.x);
    }
}

TEST_F(Pages, KeepClearOfTheCameraWhenThePhoneIsTurned)
{
    constexpr float CAMERA = 44;
    Home& home = come("Zoé");
    scenes::add<Control>(InventoryDoor::SCENE);
    visit(home);
    // Here the page is already open when the phone is turned. The safe area is set after the
    // window and then announced, and the game gets time to arrange the page again.
    const auto hold = [&](Vec2 window, const Rect& safe) {
        home.hold(window);
        home.device.script().safe_area = safe;
        home.device.announce();
        home.step(2);
    };
    // The safe area goes from 44 to 800, because both sides lose 44 of the 844. The button is held
    // to the same right edge, 844 - 44 = 800.
    hold({844, 390}, {{CAMERA, 0}, {844 - 2 * CAMERA, 390}});
    EXPECT_GE(home.part("Stage").interface_rect().position.x, CAMERA);
    EXPECT_LE(home.part("PrimaryButton").interface_rect().end().x, 844 - CAMERA);
    hold({390, 844}, {{0, CAMERA}, {390, 844 - CAMERA}});
    EXPECT_GE(home.part("Stage").interface_rect().position.y, home.part("TopBar").interface_rect().end().y);
}

TEST_F(Pages, TheDisplayNameCanBeChanged)
{
    Home& home = come("Zoé");
    visit(home);
    EXPECT_TRUE(reads(home, "Zoé"));
    press(home, "PrimaryButton");
    // The field is looked up from the root and not from the current scene, as it belongs to a
    // dialog.
    auto* names = home.tree.root().find("NameEdit");
    ASSERT_TRUE(names);
    static_cast<TextField*>(names)->set_text("Zoé la Grande");
    // The new name is taken from the field itself; the argument of the signal doesn't matter.
    static_cast<TextField*>(names)->submitted.emit("");
    run(1);
    home.tree.make_current();
    EXPECT_TRUE(reads(home, "Zoé la Grande"));
    // The name must also have reached the main menu, whose account card leads back to the profile.
    home.nav->reset(std::string(NavStack::MAIN_MENU_SCENE));
    run(1);
    home.tree.make_current();
    EXPECT_TRUE(reads(home, "Zoé la Grande"));
    home.tree.current_scene()->all<AccountCard>()[0]->press();
    run(1);
    EXPECT_EQ(home.nav->current_scene_path(), ProfileDoor::SCENE);
}

// Follows the text of one button through the whole relation: no friends, request sent or received,
// friends, blocked, and again no friends.
TEST_F(Pages, AFriendRequestCanBeSentFromAProfile)
{
    Home &zoe = come("Zoé"), &naim = come("Naïm");
    const std::string zoes = zoe.manager->get_user_id(), naims = naim.manager->get_user_id();
    const auto friend_button = [](Home& home) { return home.part<Button>("FriendButton").text(); };
    visit(zoe, naims);
    EXPECT_TRUE(reads(zoe, "Naïm"));
    EXPECT_TRUE(reads(zoe, "Vous n'avez pas encore joué ensemble."));
    EXPECT_EQ(friend_button(zoe), "Ajouter");
    press(zoe, "FriendButton");
    EXPECT_EQ(friend_button(zoe), "En attente");
    visit(naim, zoes);
    EXPECT_EQ(friend_button(naim), "Accepter");
    press(naim, "FriendButton");
    EXPECT_EQ(friend_button(naim), "Déjà ami");
    EXPECT_EQ(friend_button(zoe), "Déjà ami") << "Zoé's game was told immediately";

    // Naïm's tree is the current one here, so it is he who blocks Zoé.
    const auto block = service<SocialManager>().block_user_async(zoes);
    run(1);
    EXPECT_EQ(friend_button(naim), "Débloquer");
    EXPECT_FALSE(naim.part<Button>("PrimaryButton").is_visible()) << "nobody writes to players they have blocked";
    EXPECT_FALSE(naim.part<Button>("SecondaryButton").is_visible()) << "nor plays with them";
    press(naim, "FriendButton");
    press(naim, *naim.part<ConfirmModal>("ConfirmModal").primary_button());
    run(1);
    // Blocking has ended the friendship, so unblocking leads back to "Ajouter" and not to "Déjà
    // ami".
    EXPECT_EQ(friend_button(naim), "Ajouter");
}

TEST_F(Pages, HidePrivateDataAndReturnToTheSamePlayer)
{
    Home &zoe = come("Zoé"), &naim = come("Naïm");
    _play(zoe, naim, "a");
    zoe.tree.make_current();
    const auto hiding = zoe.manager->set_privacy_settings_async({{"stats", "NOBODY"}});
    run(1);
    EXPECT_TRUE(hiding.is_done() && hiding.result().ok);
    visit(naim, zoe.manager->get_user_id());
    EXPECT_TRUE(reads(naim, "Ce joueur garde ses statistiques privées."));
    EXPECT_FALSE(reads(naim, "Victoires"));
    // The count of matches against each other stays visible, here the single one from above. Only
    // Zoé's own statistics are hidden.
    EXPECT_TRUE(reads(naim, "sur 1"));
    press(naim, "SecondaryButton");
    EXPECT_EQ(naim.nav->current_scene_path(), CreatePrivateGameDoor::SCENE);
    naim.tree.make_current();
    naim.nav->back();
    run(1);
    // The player's own page would have no such button, so it shows that the id has survived the
    // way to another scene and back.
    EXPECT_TRUE(offers(naim, "FriendButton")) << "it is still the other player's page";
}
