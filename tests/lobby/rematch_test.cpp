/*
 * Plays the way from a finished online match into a new room, with two players who each have their
 * own tree. The fixture seats both in a prepared match that ends with the first roll, so every
 * test begins with a result. From there, the tests press the buttons of the dialogs and run the
 * homes for a while, so that messages get across. Code that uses service<>() has to make the right
 * player's tree current first.
 */
#include "game/hud/open.h"
#include "game/invitations/game_invitation_modal.h"
#include "game/invitations/rematch_modal.h"
#include "game/match/turns/turn_manager.h"
#include "game/pause/open.h"
#include "game/social/social_manager.h"
#include "game/victory/open.h"
#include "game/victory/victory_screen.h"
#include "server/matches/matches.h"
#include "server/matches/turn_play.h"
#include "tests/lobby/gathering.h"

using enum PawnState;

namespace {

// Always throws 1 and 2, so the outcome of the first roll is known.
struct FixedCup final : DiceCup {
    DieValues throw_dice() override { return {1, 2}; }
};

/// Two players with accounts, in a match that the first one wins with his first die.
struct Rematch : Gathering {
    Rematch()
    {
        for (const char* name : {"Zoé", "Naïm"}) {
            Home& home = add(name);
            open_hud(home.tree);
            open_victory(home.tree);
            open_pause(home.tree);
        }
        homes[0]->network->back_end().provide<DiceCup>(cup);
        OnlineMatch::Plan plan{.kind = OnlineMatch::Kind::PRIVATE, .size = 2, .fills_up = false};
        plan.play.first_seat = 0;
        // Three pawns have finished at 56 and the last one stands at 55, so the 1 of the first die
        // takes it to 56 and wins.
        plan.play.pawns = {{0, -1, HOME_LANE, 55}, {1, -1, FINI, 56}, {2, -1, FINI, 56}, {3, -1, FINI, 56}};
        const std::string code = homes[0]->network->back_end().part<Matches>().open_room(plan).code;
        for (const auto& home : homes)
            join(*home, code);
        run(20); // it begins by itself, and the boards open
        // service<>() names no tree, so Zoé's has to be current or the roll could be requested for
        // Naïm.
        zoe().tree.make_current();
        service<TurnManager>().request_roll();
        run(8);
    }
    // The names follow the order in which the constructor adds the homes.
    Home& zoe() { return *homes[0]; }
    Home& naim() { return *homes[1]; }

    FixedCup cup;
};

}

TEST_F(Rematch, LeadsFromTheResultIntoOneRoom)
{
    for (const auto& home : homes)
        ASSERT_TRUE(home->nav->victory_is_shown());
    press(naim(), "PrimaryCta");
    press(naim(), *naim().tree.root().all<RematchModal>().at(0)->primary_button());
    run(2);
    ASSERT_TRUE(naim().room());
    press(zoe(), *zoe().tree.root().all<GameInvitationModal>().at(0)->primary_button());
    run(2);
    ASSERT_TRUE(zoe().room());
    // Equal ids show that both are in one room and didn't each open their own.
    EXPECT_EQ(zoe().manager->match_id, naim().manager->match_id);
    EXPECT_EQ(zoe().seats().size(), 2u);
}

using Invitation = Rematch;

TEST_F(Invitation, OutlivesTheScreenBelow)
{
    // Both leave the result first, so the invitation can't depend on that screen.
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
    EXPECT_TRUE(sent.is_done() && sent.result().ok) << "they have just played together";
    press(naim(), *naim().tree.root().all<GameInvitationModal>().at(0)->primary_button());
    run(2);
    EXPECT_TRUE(naim().room());
    EXPECT_EQ(zoe().seats()[1]->name_text(), "Naïm");
}

TEST_F(Invitation, LeadsOutOfAMatchAgainstTheComputer)
{
    zoe().tree.make_current();
    zoe().nav->reset(std::string(ModeSelectOnline::SCENE));
    run(1);
    press(zoe(), "CreateRoomButton");
    naim().tree.make_current();
    // Naïm has to be out of the online match before he starts one against the computer.
    service<NetworkManager>().leave_match_async();
    naim().setup->mode = GameSetup::VS_COMPUTER;
    naim().nav->reset(std::string(NavStack::MATCH_SCENE));
    run(8);
    zoe().tree.make_current();
    service<GameInvitationManager>().invite_async(naim().manager->get_user_id(), "Naïm", zoe().manager->match_id);
    run(1);

    // Answers the invitation and then the question that it raises about the running match. An
    // ASSERT in here leaves only the lambda, not the test.
    const auto say = [&](bool is_coming, bool leaves_match) {
        ModalBase& invitation = *naim().tree.root().all<GameInvitationModal>().at(0);
        ASSERT_TRUE(invitation.is_shown());
        press(naim(), is_coming ? *invitation.primary_button() : *invitation.tertiary_button());
        naim().tree.make_current();
        ModalBase* question = naim().nav->topmost_popup();
        // The topmost popup has to be a new one; otherwise the second press would go to the
        // invitation again.
        ASSERT_TRUE(question && question != &invitation);
        press(naim(), leaves_match ? *question->primary_button() : *question->tertiary_button());
        run(3);
        // Running the homes may leave another tree current, and the test asks for one of Naïm's
        // services next.
        naim().tree.make_current();
    };
    say(true, false);
    EXPECT_EQ(naim().nav->current_scene_path(), NavStack::MATCH_SCENE) << "he would rather play on";
    // He accepted but stayed in his match, so the invitation has to be shown again before it can
    // be answered a second time.
    ASSERT_TRUE(service<GameInvitationManager>().ask_again());
    say(true, true);
    ASSERT_TRUE(naim().room());
    EXPECT_EQ(naim().manager->match_id, zoe().manager->match_id);
}
