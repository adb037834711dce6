/*
 * Lets several simulated players finish a private match on one back end and checks where the
 * victory screen and invitations lead them. Result adds the players, opens a room with a prepared
 * board and joins them to it; win() then ends the match with one roll. Rematch does both in its
 * constructor, so its tests begin on the victory screen. Each player has a tree of their own, and
 * service<T>() answers for the current one, so make_current() has to come before such a call.
 * Nothing asynchronous has arrived until run() has let time pass.
 */
#include "game/connections/friends/social_manager.h"
#include "game/connections/invitations/game_invitation_modal.h"
#include "game/connections/invitations/rematch_modal.h"
#include "game/ludo/match/turns/turn_manager.h"
#include "game/table/hud/open.h"
#include "game/table/pause/open.h"
#include "game/table/victory/open.h"
#include "game/table/victory/victory_screen.h"
#include "server/matches/matches.h"
#include "server/matches/turn_play.h"
#include "tests/community/lobby/gathering.h"

using enum PawnState;

namespace {

// Each throw gives the same pair, so the outcome of a match depends on the prepared board alone.
struct FixedCup final : DiceCup {
    DieValues throw_dice() override { return {1, 2}; }
};

/// Players in a match of a private room. The first player wins with the first die.
struct Result : Gathering {
    // Every name in guests must also be in people, otherwise it has no effect. The size is the
    // number of seats and may exceed the number of people, in which case the match has to be
    // started by hand before win().
    void play(const std::vector<std::string>& people, const std::vector<std::string>& guests, int size)
    {
        for (const std::string& name : people) {
            Home& home = add(name, std::ranges::find(guests, name) != guests.end());
            open_hud(home.tree);
            open_victory(home.tree);
            open_pause(home.tree);
        }
        // The cup is replaced before the room is opened, so no roll of the match can use other
        // dice. The players must already exist, because back_end() goes through homes[0].
        back_end().provide<DiceCup>(cup);
        OnlineMatch::Plan plan{.kind = OnlineMatch::Kind::PRIVATE, .size = size, .fills_up = false};
        plan.play.first_seat = 0;
        // Three pawns are FINI at 56 and the first stands at 55, so a die of 1 brings it to 55 + 1
        // = 56 and ends the match.
        plan.play.pawns = {{0, -1, HOME_LANE, 55}, {1, -1, FINI, 56}, {2, -1, FINI, 56}, {3, -1, FINI, 56}};
        code = back_end().part<Matches>().open_room(plan).code;
        for (const auto& home : homes)
            join(*home, code);
    }
    // A failed ASSERT_TRUE leaves just this method, and the calling test goes on.
    void win()
    {
        run(20); // until the match has begun and the boards are open
        homes[0]->tree.make_current();
        service<TurnManager>().request_roll();
        run(8);
        for (const auto& home : homes)
            ASSERT_TRUE(home->nav->victory_is_shown());
    }
    BackEnd& back_end() { return homes[0]->network->back_end(); }

    FixedCup cup;
    std::string code;
};

// GoogleTest builds a new fixture for each test, so every test gets its own finished match. Both
// seats are taken, and the match begins without a press on StartButton.
struct Rematch : Result {
    Rematch()
    {
        play({"Zoé", "Naïm"}, {}, 2);
        win();
    }
    Home& zoe() { return *homes[0]; }
    Home& naim() { return *homes[1]; }
};

}

// Naïm asks for the rematch and confirms it. Zoé presses nothing on her victory screen; the
// invitation comes to her.
TEST_F(Rematch, BringsAllPlayersIntoOneRoom)
{
    press(naim(), "PrimaryCta");
    press(naim(), *naim().tree.root().all<RematchModal>().at(0)->primary_button());
    run(2);
    ASSERT_TRUE(naim().room());
    press(zoe(), *zoe().tree.root().all<GameInvitationModal>().at(0)->primary_button());
    run(2);
    ASSERT_TRUE(zoe().room());
    EXPECT_EQ(zoe().manager->match_id, naim().manager->match_id);
    EXPECT_EQ(zoe().seats().size(), 2u);
}

using Invitation = Rematch;

TEST_F(Invitation, StaysOpenWhenTheScreenBelowChanges)
{
    // Both players leave the result first, so the invitation below has nothing to do with a
    // rematch.
    for (const auto& home : homes) {
        home->tree.make_current();
        home->nav->reset(std::string(ModeSelectOnline::SCENE));
        run(1);
    }
    press(zoe(), "CreateRoomButton");
    ASSERT_TRUE(zoe().room());
    zoe().tree.make_current();
    const auto sent =
        service<GameInvitationManager>().invite_async(naim().manager->get_user_id(), "Naïm", zoe().manager->match_id);
    run(1);
    EXPECT_TRUE(sent.is_done() && sent.result().ok) << "players of the same match can invite each other";
    press(naim(), *naim().tree.root().all<GameInvitationModal>().at(0)->primary_button());
    run(2);
    EXPECT_TRUE(naim().room());
    // Zoé made the room and has seat 0, so the invited player is expected in seat 1.
    EXPECT_EQ(zoe().seats()[1]->name_text(), "Naïm");
}

TEST_F(Invitation, AcceptingLeavesAMatchAgainstTheComputer)
{
    zoe().tree.make_current();
    zoe().nav->reset(std::string(ModeSelectOnline::SCENE));
    run(1);
    press(zoe(), "CreateRoomButton");
    naim().tree.make_current();
    service<NetworkManager>().leave_match_async();
    // The mode is set before the match scene opens, so that the scene starts a match against the
    // computer.
    naim().setup->mode = GameSetup::VS_COMPUTER;
    naim().nav->reset(std::string(NavStack::MATCH_SCENE));
    run(8);
    zoe().tree.make_current();
    service<GameInvitationManager>().invite_async(naim().manager->get_user_id(), "Naïm", zoe().manager->match_id);
    run(1);

    // Answers the invitation and then the question that opens above it, whether to leave the
    // running match. Primary buttons mean yes and tertiary ones no.
    const auto say = [&](bool is_coming, bool leaves_match) {
        ModalBase& invitation = *naim().tree.root().all<GameInvitationModal>().at(0);
        ASSERT_TRUE(invitation.is_shown());
        press(naim(), is_coming ? *invitation.primary_button() : *invitation.tertiary_button());
        naim().tree.make_current();
        ModalBase* question = naim().nav->topmost_popup();
        ASSERT_TRUE(question && question != &invitation);
        press(naim(), leaves_match ? *question->primary_button() : *question->tertiary_button());
        run(3);
        // Naïm's tree stays current, so the ask_again() below reaches his invitations and not
        // Zoé's.
        naim().tree.make_current();
    };
    say(true, false);
    EXPECT_EQ(naim().nav->current_scene_path(), NavStack::MATCH_SCENE) << "Naïm prefers to continue the match";
    ASSERT_TRUE(service<GameInvitationManager>().ask_again());
    say(true, true);
    ASSERT_TRUE(naim().room());
    EXPECT_EQ(naim().manager->match_id, zoe().manager->match_id);
}

TEST_F(Result, GuestsCanReturnToTheirRoom)
{
    // Three players take three of four seats, so the room is never full and the host has to start
    // the match.
    play({"Zoé", "Naïm", "Inès"}, {"Zoé", "Naïm", "Inès"}, 4);
    Home &zoe = *homes[0], &naim = *homes[1], &ines = *homes[2];
    // This turns the switch off, as the check after the return to the room shows.
    press(zoe, "AutoStartSwitch");
    press(zoe, "StartButton");
    win();
    // Steps this player's tree alone, in frames of 1/60 s, while the other games stand still.
    const auto play_again = [](Home& home) {
        home.tree.make_current();
        EXPECT_EQ(home.part<Button>("PrimaryCta").text(), "REJOUER");
        home.part<Button>("PrimaryCta").press();
        while (home.nav->victory_is_shown()) // the scene's parameters are global, so one game opens it at a time
            home.tree.step(1.0 / 60);
    };
    play_again(zoe);
    play_again(naim);
    run(3);
    ASSERT_TRUE(naim.room() && zoe.room());
    EXPECT_EQ(naim.manager->private_match_code, code);
    EXPECT_EQ(zoe.status(), "2/4 joueurs — lance quand tu veux.");
    EXPECT_EQ(naim.status(), "En attente de l'hôte — 2/4 joueurs");
    EXPECT_FALSE(zoe.part<Switch>("AutoStartSwitch").is_on()) << "the room keeps the host's setting";
    EXPECT_TRUE(ines.nav->victory_is_shown()) << "Inès still looks at the result";
    EXPECT_EQ(ines.manager->last_match_start()["displayNames"].size(), 3u);

    // Zoé and Naïm change their minds, and the room is empty again.
    for (Home* home : {&naim, &zoe}) {
        press(*home, "LeaveButton");
        press(*home, *home->room()->all<LeaveLobbyConfirmModal>()[0]->primary_button());
        run(1);
    }
    play_again(ines);
    run(3);
    ASSERT_TRUE(ines.room());
    EXPECT_EQ(ines.manager->private_match_code, code);
    // Zoé comes back by the code this time. Inès entered the empty room first, so she is the one
    // who can start.
    join(zoe, code);
    press(ines, "StartButton");
    run(5);
    EXPECT_EQ(zoe.nav->current_scene_path(), NavStack::MATCH_SCENE);
    EXPECT_EQ(zoe.setup->player_count, 2) << "the third player has not come back";
}

TEST_F(Result, KeepsPlayersWithAndWithoutAccountsTogether)
{
    play({"Zoé", "Naïm", "Inès"}, {"Inès"}, 3);
    win();
    // All three press before any time passes, so their wishes for a rematch meet, and still every
    // game must show the same seats.
    for (const auto& home : homes)
        press(*home, "PrimaryCta");
    run(1);
    for (const auto& home : homes) {
        ASSERT_TRUE(home->room());
        EXPECT_EQ(home->seats()[2]->name_text(), "Inès");
    }
}

TEST_F(Result, OffersNoRematchToGuests)
{
    play({"Zoé", "Naïm"}, {"Naïm"}, 2);
    run(5);
    // The start data is changed after the match has begun and before win(), because the victory
    // screen that opens there reads it.
    Json start = homes[0]->manager->last_match_start();
    start["code"] = ""; // a quick match has no code
    homes[0]->manager->set_match_start(start);
    win();
    EXPECT_EQ(homes[0]->part<Button>("PrimaryCta").text(), "REJOUER");
}
