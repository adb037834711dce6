/*
 * Lets three friends invite each other to private rooms and to a rematch, and reads the answers
 * from the dialogs they would see. Each player has an own interface and invitation manager, while
 * the rooms and invitations are kept by the common back end. The tests press the real buttons by
 * name, then let time pass until both sides have heard of it. Most cases are about invitations
 * that come at a bad moment: the player is busy or offline, the room is gone, or two people ask at
 * once.
 */
#include "engine/ui/interface.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "game/connections/invitations/game_invitation_manager.h"
#include "game/connections/invitations/game_invitation_modal.h"
#include "game/connections/invitations/rematch_modal.h"
#include "game/connections/online/matches/match_entry.h"
#include "game/connections/online/remote_config.h"
#include "game/interface/theme/game_theme.h"
#include "game/ludo/match/game_setup.h"
#include "server/matches/matches.h"
#include "server/matches/turn_play.h"
#include "tests/connections/friends/company.h"

using enum PawnState;

namespace {

// Throws the same dice each time, so that play() ends the match with a single move.
struct FixedCup final : DiceCup {
    DieValues throw_dice() override { return {1, 2}; }
};

/// Zoe invites her friends Max and Ines.
struct Party : testing::Test {
    Party()
    {
        for (Person* person : {&zoe, &max, &ines}) {
            person->act().tree.start_service<Interface>().set_theme(game_theme());
            person->tree.start_service<GameInvitationManager>();
        }
        all.befriend(zoe, max);
        all.befriend(zoe, ines);
        // Max and Ines are friends, too, as in some tests they invite each other.
        all.befriend(max, ines);
    }

    // service() looks in the tree of the player who acts, so act() has to come first.
    static GameInvitationManager& manager(Person& person)
    {
        person.act();
        return service<GameInvitationManager>();
    }
    // The popup also exists while it is hidden, so it must be checked for visibility before its
    // texts mean anything.
    static GameInvitationModal& popup(Person& person) { return *manager(person).all<GameInvitationModal>().front(); }
    /// Returns the text of the invitation that the player sees, or "" if there is none.
    static std::string asked(Person& person)
    {
        auto& modal = popup(person);
        // A visible error takes the place of the question.
        const auto* error = modal.find<Label>("ErrorLabel");
        return !modal.is_visible() ? "" : (error->is_visible() ? error : modal.find<Label>("BodyLabel"))->text();
    }
    void press(Person& person, std::string_view button)
    {
        auto& found = *popup(person).find<Button>(button);
        // Fails for a button that the player couldn't press. ASSERT_TRUE leaves this function
        // only, and the test goes on.
        ASSERT_TRUE(found.is_shown() && !found.is_disabled()) << button;
        found.press();
        all.step(1);
    }
    void open_room(Person& host)
    {
        // Opens a room for three, and tells the manager that the following invitations belong to
        // it.
        EXPECT_NE(all.done(host, host.act().manager->create_private_match_async(3)), "");
        manager(host).begin_hosting(host.manager->match_id);
    }
    std::string invite(Person& from, Person& to)
    {
        // Returns the error code of the back end, or "" if the invitation was sent. The receiver
        // has half a second to show it.
        const auto sent = all.done(from, manager(from).invite_async(to.id, "", from.manager->match_id));
        all.step(0.5);
        return sent.error;
    }
    /// Lets all three play a match, until they see its result.
    void play()
    {
        zoe.act();
        all.back_end().provide<DiceCup>(cup);
        OnlineMatch::Plan plan{.kind = OnlineMatch::Kind::PRIVATE, .size = 3, .fills_up = false};
        plan.play.first_seat = 0;
        // The first pawn is at 55, and the others listed are finished at 56. The die showing 1
        // brings it home, which ends the match.
        plan.play.pawns = {{0, -1, HOME_LANE, 55}, {1, -1, FINI, 56}, {2, -1, FINI, 56}, {3, -1, FINI, 56}};
        const std::string id = all.back_end().part<Matches>().open_room(plan).match->id;
        // Zoe joins first, and seat 0 has the first turn, so she makes the move below.
        for (Person* person : {&zoe, &max, &ines}) {
            ASSERT_TRUE(all.done(*person, person->act().manager->join_match_by_id_async(id)).ok);
            service<GameSetup>().mode = GameSetup::ONLINE;
        }
        all.step(4);
        zoe.act().manager->send_roll(false);
        all.step(0.5);
        zoe.act().manager->send_select(0, 0);
        all.step(0.5);
        // An empty control in this group stands for the screen with the result.
        for (Person* person : {&zoe, &max, &ines})
            person->act().tree.root().add<Control>().join_group(NavStack::VICTORY_GROUP);
    }
    RematchModal& offer_rematch(Person& person)
    {
        std::vector<RematchModal::Target> targets;
        for (Person* other : {&zoe, &max, &ines})
            if (other != &person)
                targets.push_back({other->id, ""});
        // The dialog must be added to this player's interface, not to that of whoever acted last.
        person.act();
        auto& modal = service<Interface>().add<RematchModal>();
        modal.open(targets, FreestyleVariant::ARSENAL);
        return modal;
    }

    Company all{"Zoe", "Max", "Ines"};
    Person &zoe = all[0], &max = all[1], &ines = all[2];
    FixedCup cup;
};

}

using Invitations = Party;
using Rematch = Party;

TEST_F(Invitations, AppearOverEveryScreenAndOpenTheRoom)
{
    std::string answers;
    open_room(zoe);
    manager(zoe).outgoing_invitation_answered.connect(
        [&](const std::string&, const std::string&, const std::string& name, bool accepted) {
            answers += name + (accepted ? " comes, " : " stays, ");
        });
    EXPECT_EQ(invite(zoe, max) + invite(zoe, ines), "");
    EXPECT_TRUE(manager(zoe).has_pending_outgoing_to(max.id));
    EXPECT_EQ(asked(max), "Zoe vous invite à jouer.");

    press(max, ModalBase::PRIMARY_NODE);
    press(ines, ModalBase::TERTIARY_NODE);
    EXPECT_EQ(asked(max) + asked(ines), "");
    EXPECT_EQ(max.manager->match_id, zoe.manager->match_id);
    EXPECT_EQ(max.act().tree.find_service<NavStack>()->simulated_scene, MatchEntry::LOBBY_SCENE);
    EXPECT_EQ(manager(max).get_pending_count(), 0);
    EXPECT_EQ(answers, "Max comes, Ines stays, ");
    // The accepted invitation has left the list. The refused one stays, so that the host can see
    // the answer.
    ASSERT_EQ(manager(zoe).get_outgoing().size(), 1u);
    EXPECT_EQ(manager(zoe).get_outgoing()[0].status, "DECLINED");
}

TEST_F(Invitations, ExplainThatTheRoomNoLongerExists)
{
    open_room(zoe);
    invite(zoe, max);
    const std::string id = manager(zoe).get_outgoing()[0].invitation_id;
    EXPECT_TRUE(all.done(zoe, manager(zoe).cancel_async(id)).ok);
    all.step(0.5);
    EXPECT_EQ(asked(max), "Cette partie n'est plus disponible.") << "the open invitation is updated";
    press(max, "StayButton");

    // This time the room disappears because its host leaves. Max's dialog still offers to accept,
    // and he learns of it by trying.
    invite(zoe, max);
    zoe.act().manager->leave_match_async();
    all.step(0.5);
    press(max, ModalBase::PRIMARY_NODE);
    EXPECT_EQ(asked(max), "Cette partie n'est plus disponible.");
    press(max, "StayButton");
    EXPECT_EQ(asked(max), "");

    open_room(zoe);
    invite(zoe, max);
    // Moves the clocks of all three on by 10 minutes and 1 second, after which the invitation has
    // expired.
    for (Person* person : {&zoe, &max, &ines}) {
        Clock& clock = person->tree.clock();
        clock.set_unix_milliseconds(clock.unix_milliseconds() + 601'000);
    }
    press(max, ModalBase::PRIMARY_NODE);
    EXPECT_EQ(asked(max), "Cette invitation a expiré.");
    EXPECT_EQ(max.manager->match_id, "");
}

TEST_F(Invitations, StayWithTheHostUntilTheyExpire)
{
    constexpr std::int64_t AHEAD = 3 * 3600'000; // how far the device's clock is ahead of the server's
    open_room(zoe);
    Clock& clock = zoe.tree.clock();
    // Tells the game that the server's clock is three hours behind the device's. Once the device's
    // clock has been moved by the same three hours, the corrected time is that of the invitation
    // again, so it must still be pending. A game that compared the uncorrected time would drop it
    // at once.
    zoe.tree.start_service<RemoteConfig>().apply_config({{"serverTimeMs", clock.unix_milliseconds() - AHEAD}});
    EXPECT_EQ(invite(zoe, max), "");
    clock.set_unix_milliseconds(clock.unix_milliseconds() + AHEAD); // not before, as the back end would follow
    EXPECT_TRUE(manager(zoe).has_pending_outgoing_to(max.id));
    clock.set_unix_milliseconds(clock.unix_milliseconds() + 601'000);
    EXPECT_TRUE(manager(zoe).get_outgoing().empty());
}

TEST_F(Invitations, WaitUntilThePlayerIsFree)
{
    open_room(max);
    open_room(zoe);
    invite(zoe, max);
    EXPECT_EQ(asked(max), "Zoe vous invite à jouer.\n\nVous êtes actuellement en partie.");
    // This button puts the invitation off without refusing it, so it can come back later.
    press(max, "StayButton");
    open_room(ines);
    invite(ines, max);
    press(max, "StayButton");

    // Max counts as free once he has left the room and is back in the main menu. The change of the
    // scene makes the waiting invitations appear, the oldest first.
    max.act().manager->leave_match_async();
    max.tree.find_service<NavStack>()->simulated_scene = NavStack::MAIN_MENU_SCENE;
    max.tree.change_scene(std::make_unique<Control>());
    all.step(0.5);
    EXPECT_EQ(asked(max), "Zoe vous invite à jouer.");
    press(max, ModalBase::TERTIARY_NODE);
    EXPECT_EQ(asked(max), "Ines vous invite à jouer.") << "invitations are shown one after the other";
}

TEST_F(Invitations, AreNotClosedByAccidentAndCloseOnceUseless)
{
    open_room(zoe);
    invite(zoe, max);
    EXPECT_FALSE(popup(max).can_dismiss_on_outside_click())
        << "a tap that was meant for something else must not close it";
    all.step(1);
    EXPECT_TRUE(popup(max).can_dismiss_on_outside_click());
    open_room(ines);
    // Max enters a room without using the dialog, which then has to close by itself.
    EXPECT_TRUE(all.done(max, max.act().manager->join_match_by_id_async(ines.manager->match_id)).ok);
    all.step(0.5);
    EXPECT_EQ(asked(max), "") << "Max is already in a room";
}

TEST_F(Invitations, SurviveALostConnectionAtEachStep)
{
    open_room(zoe);
    ines.network.set_cut(true);
    invite(zoe, ines); // while Ines is offline
    ines.network.set_cut(false);
    // Ends the old sockets at once, as the game would otherwise take a while to notice the cut.
    // After reconnecting, it must find the invitation it missed.
    ines.network.end_sockets();
    all.step(5);
    EXPECT_EQ(asked(ines), "Zoe vous invite à jouer.");

    ines.network.lost_answers = 1; // the back end notes that Ines has accepted
    press(ines, ModalBase::PRIMARY_NODE);
    // Long enough for the game to give up waiting for the reply.
    all.step(20);
    EXPECT_EQ(asked(ines), "Action impossible pour le moment.");
    // The same invitation is shown again, and accepting it a second time must work although the
    // back end already counts it as accepted.
    press(ines, "StayButton");
    press(ines, ModalBase::PRIMARY_NODE);
    EXPECT_EQ(ines.manager->match_id, zoe.manager->match_id);

    // Ines's game is ended in the lobby, and she restarts it. The invitation is shown again.
    ines.network.end_sockets();
    ines.act().start();
    // The new manager remembers nothing, so the invitation can only come from the back end.
    ines.tree.find_service<GameInvitationManager>()->queue_free();
    ines.tree.start_service<GameInvitationManager>();
    all.done(ines, ines.manager->ensure_online_ready_async());
    all.step(1);
    EXPECT_EQ(asked(ines), "Zoe vous invite à jouer.");
    press(ines, ModalBase::PRIMARY_NODE);
    EXPECT_EQ(ines.manager->match_id, zoe.manager->match_id);
}

TEST_F(Rematch, InvitesTheSamePlayers)
{
    play();
    auto& modal = offer_rematch(max);
    auto& propose = *modal.primary_button();
    // The number is that of the players who will be invited, without Max himself.
    EXPECT_EQ(propose.text(), "Proposer (2)");
    propose.press();
    all.step(1);
    // Max isn't taken to the lobby by the dialog itself.
    EXPECT_EQ(max.act().tree.find_service<NavStack>()->simulated_scene, "");
    for (Person* person : {&zoe, &ines}) {
        EXPECT_EQ(asked(*person), "Max vous invite à jouer.") << "players who see the result of a match can be invited";
        EXPECT_EQ(popup(*person).find<Label>("DetailsLabel")->text().find(FreestyleVariant::info("arsenal")->name), 0u);
        press(*person, ModalBase::PRIMARY_NODE);
        EXPECT_EQ(person->manager->match_id, max.manager->match_id);
    }
    EXPECT_EQ(int32_in(zoe.manager->last_lobby_state, "playerCount"), 3);
}

TEST_F(Rematch, PlayersWhoRefuseInvitationsAreLeftOut)
{
    play();
    ASSERT_TRUE(all.done(ines, ines.act().manager->set_privacy_settings_async({{"gameInvites", "NOBODY"}})).ok);
    auto& modal = offer_rematch(max);
    std::string room;
    modal.rematch_created.connect([&](const std::string& match_id) { room = match_id; });
    modal.primary_button()->press();
    all.step(1);
    EXPECT_EQ(modal.find<Label>("StatusLabel")->text(), "Salon créé. Non invité(s) : Ines");
    // The room exists, but the signal that leads there is held back for a moment, so that the
    // player can read who wasn't invited.
    EXPECT_EQ(room, "");
    all.step(1.5);
    EXPECT_EQ(room, max.manager->match_id);
    EXPECT_EQ(asked(ines), "");

    zoe.act();
    auto& late = offer_rematch(zoe);
    late.primary_button()->press();
    // The dialog goes away while its request for a room is still under way. The reply then finds
    // nobody to take it to the lobby.
    late.queue_free(); // the screen below is closed, too
    all.step(2);
    EXPECT_EQ(zoe.manager->match_id, "") << "the room is left, as there is no screen for it";
}

TEST_F(Rematch, SimultaneousRequestsLeadToOneRoom)
{
    play();
    // No time passes between the two presses, so neither player has seen the other's invitation
    // when asking for a room.
    for (Person* person : {&zoe, &max})
        offer_rematch(*person).primary_button()->press();
    all.step(2);
    EXPECT_NE(zoe.manager->match_id, "");
    EXPECT_EQ(zoe.manager->match_id, max.manager->match_id);
    EXPECT_EQ(asked(zoe) + asked(max), "");
    press(ines, ModalBase::PRIMARY_NODE);
    EXPECT_EQ(ines.manager->match_id, max.manager->match_id);
}
