/*
 * Lets several simulated players go through private rooms, quick and ranked searches, invitations,
 * and the return to a room or match after a lost connection or a restart. Each player is a `Home`
 * with its own scene tree, navigation, network and match manager, and the players meet through a
 * back end. A test presses parts by name, lets time pass with `run`, and compares the status line,
 * seats and chat of each side. `service<>()` answers for the current tree, so `make_current()`
 * comes before code that uses one player's services, and again after steps that may have switched
 * trees. The players also share one user folder, which matters for the file at
 * `WayBack::SAVE_PATH`.
 */
#include "engine/ui/widgets/check_box.h"
#include "game/community/lobby/create_private_game_screen.h"
#include "game/community/lobby/way_back.h"
#include "game/connections/invitations/game_invitation_modal.h"
#include "game/interface/display/notices.h"
#include "game/interface/widgets/dialogs/confirm_modal.h"
#include "game/ludo/match/game_events.h"
#include "game/table/board/pawns/seat_pawn_view.h"
#include "game/table/hud/seats/away_badge.h"
#include "server/host/host.h"
#include "server/matches/matches.h"
#include "tests/community/lobby/gathering.h"

TEST_F(Gathering, PlayersMeetChatAndStartAMatch)
{
    meet(3);
    Home &zoe = *homes[0], &naim = *homes[1], &ines = *homes[2];
    // Stops here if a player has no room, because the lines below read seats and parts that exist
    // only on the room's screen.
    ASSERT_TRUE(zoe.room() && naim.room() && ines.room());
    EXPECT_EQ(zoe.status(), "3/4 joueurs — lance quand tu veux.");
    EXPECT_EQ(naim.status(), "En attente de l'hôte — 3/4 joueurs");
    EXPECT_EQ(zoe.seats().size(), 4u);
    EXPECT_EQ(zoe.seats()[1]->name_text(), "Naïm");
    EXPECT_EQ(zoe.seats()[0]->role_text(), "Hôte · toi");
    EXPECT_TRUE(naim.seats()[0]->shows_crown() && !naim.seats()[1]->shows_crown());
    EXPECT_EQ(zoe.seats()[3]->role_text(), LobbySeatTag::EMPTY_INVITE_TEXT);
    // Zoé came first, so she has seen both arrivals. Inès came last and has seen none.
    EXPECT_EQ(zoe.chat(), "Naïm a rejoint le salon.\nInès a rejoint le salon.\n");
    EXPECT_EQ(ines.chat(), "") << "players who were there before are not announced";

    naim.part<TextField>("ChatInput").set_text("  Coucou ! ");
    // Emits the signal by hand so that listeners to edits run too. Its argument is empty although
    // the field holds text, and the message that is sent still comes from the field.
    naim.part<TextField>("ChatInput").changed.emit("");
    press(naim, "ChatSend");
    for (const auto& home : homes)
        EXPECT_TRUE(home->chat().ends_with("Naïm  Coucou !\n")) << home->chat();

    press(zoe, "CopyCodeButton");
    EXPECT_EQ(zoe.device.clipboard(), zoe.manager->private_match_code);
    EXPECT_EQ(zoe.status(), "Code copié !");

    press(zoe, "StartButton");
    run(5);
    for (const auto& home : homes) {
        EXPECT_EQ(home->nav->current_scene_path(), NavStack::MATCH_SCENE);
        // The room has four seats, but the match is set up for the three players who are present;
        // the empty seat does not count.
        EXPECT_EQ(home->setup->player_count, 3);
        EXPECT_FALSE(home->manager->match_id.empty());
        // The chat manager is looked up in the current tree. Without this switch, the loop would
        // read the same player's unread count three times.
        home->tree.make_current();
        EXPECT_EQ(service<GameChatManager>().get_unread_count(), 0) << "they have read the message in the room";
    }
}

// The fourth player fills the room, which starts the countdown without a press on the start
// button. The message about the copied code is put into the status line just before, so the
// countdown has to replace it.
TEST_F(Gathering, TheCountdownReplacesOtherMessages)
{
    meet(3);
    Home &zoe = *homes[0], &malo = add("Malo");
    press(zoe, "CopyCodeButton");
    join(malo, zoe.manager->private_match_code);
    EXPECT_TRUE(zoe.status().starts_with("La partie démarre dans")) << zoe.status();
}

TEST_F(Gathering, TheHostCanTransferTheRoomAndRemovePlayers)
{
    meet(3);
    Home &zoe = *homes[0], &naim = *homes[1], &ines = *homes[2];
    // Kept because Inès needs the code again after her removal, to show that it no longer lets her
    // in.
    const std::string code = zoe.manager->private_match_code;
    EXPECT_EQ(naim.seats()[0]->pointer_mode(), PointerMode::IGNORE) << "a guest can't do anything about the host";
    // Pressing an occupied seat as the host opens the sheet with the buttons for transferring the
    // room and removing the player.
    press(zoe, *zoe.seats()[1]);
    press(zoe, "TransferButton");
    EXPECT_EQ(naim.status(), "Tu es maintenant l'hôte du salon.");
    EXPECT_TRUE(naim.part("StartButton").is_visible());
    EXPECT_FALSE(zoe.part("StartButton").is_visible());
    EXPECT_TRUE(ines.chat().ends_with("Naïm est maintenant l'hôte.\n"));

    // The transfer has changed the host but not the place of Inès, so she is still in seat 2.
    press(naim, *naim.seats()[2]);
    press(naim, "RemoveButton");
    naim.tree.make_current();
    // Going back has to close the question alone. The sheet below it stays open, which is why the
    // next line can press its remove button without pressing the seat again.
    naim.nav->back_requested();
    run(0.5);
    EXPECT_TRUE(naim.part("TransferButton").is_shown()) << "the question was closed";
    press(naim, "RemoveButton");
    press(naim, "ConfirmButton");
    EXPECT_EQ(ines.status(), "L'hôte t'a retiré du salon.");
    EXPECT_EQ(naim.seats()[2]->kind(), LobbySeatTag::EMPTY);
    // The removed player first reads the reason on the room's screen, which closes by itself
    // within these three seconds. The check above therefore has to come before this wait.
    run(3);
    ASSERT_FALSE(ines.room());
    join(ines, code);
    EXPECT_EQ(ines.status(), "L'hôte t'a retiré de ce salon.");

    press(naim, "LeaveButton");
    EXPECT_TRUE(naim.room()) << "a question comes first";
    // With Inès removed, the departure of Naïm leaves Zoé as the only player. She becomes host
    // again and sees the start button, but it stays disabled because a match needs two players.
    press(naim, *naim.room()->all<LeaveLobbyConfirmModal>()[0]->primary_button());
    run(1);
    EXPECT_FALSE(naim.room());
    EXPECT_EQ(naim.manager->match_id, "");
    EXPECT_TRUE(zoe.part("StartButton").is_visible());
    EXPECT_TRUE(zoe.part<Button>("StartButton").is_disabled()) << "Zoé is alone";
}

// Follows one friend through the whole exchange: his presence in the open list, a refusal that
// frees the seat, and a second invitation that he accepts.
TEST_F(Gathering, FriendsCanBeInvited)
{
    Home &zoe = add("Zoé"), &naim = add("Naïm");
    befriend(zoe, naim);
    press(zoe, "CreateRoomButton");
    // Invites Naïm from seat 1 and returns the question that appears in his game. It first
    // confirms without a selection, which must leave the panel open with a hint, and then with
    // Naïm ticked. Seat 1 has to be empty at each call, so the second call works only because the
    // refusal has freed it.
    const auto invite = [&] {
        press(zoe, *zoe.seats()[1]);
        auto& panel = *zoe.room()->all<LobbyInvitePanel>()[0];
        press(zoe, "SheetCta");
        EXPECT_EQ(panel.find<Label>("InviteStatus")->text(), "Sélectionnez au moins un ami.");
        press(zoe, *panel.all<CheckBox>()[0]);
        press(zoe, "SheetCta");
        EXPECT_FALSE(panel.is_open());
        EXPECT_EQ(zoe.seats()[1]->kind(), LobbySeatTag::PENDING);
        EXPECT_EQ(zoe.seats()[1]->name_text(), "Naïm");
        return naim.tree.root().all<GameInvitationModal>()[0];
    };
    press(zoe, *zoe.seats()[1]);
    // Keeps a reference to the label while Naïm's connection goes and comes back. The open list
    // therefore has to update this same label; a list that was built anew would not do.
    const auto& status = *zoe.room()->all<FriendChoice>()[0]->find<Label>("StatusLabel");
    EXPECT_EQ(status.text(), "En ligne");
    naim.tree.make_current();
    // Ends the connection once without blocking a new one. Naïm is shown as offline after one
    // second, and his game is back by the fourth.
    naim.network->end_sockets();
    run(1);
    EXPECT_EQ(status.text(), "Hors ligne") << "while the list is open";
    run(3);
    EXPECT_EQ(status.text(), "En ligne");

    // In the invitation, the tertiary button refuses and the primary button accepts.
    press(naim, *invite()->tertiary_button());
    EXPECT_EQ(zoe.status(), "Naïm a refusé l'invitation.");
    EXPECT_EQ(zoe.seats()[1]->kind(), LobbySeatTag::EMPTY);
    press(naim, *invite()->primary_button());
    run(1);
    ASSERT_TRUE(naim.room());
    EXPECT_EQ(zoe.seats()[1]->kind(), LobbySeatTag::OCCUPIED);
    EXPECT_EQ(naim.seats()[0]->name_text(), "Zoé");
    EXPECT_EQ(naim.part<RoomCodeCard>("RoomCodeCard").code(), zoe.manager->private_match_code)
        << "Naïm can bring more friends, even once Zoé has left";
}

// An invitation without an answer must not block its seat for good. The seat is still pending
// after 580 seconds and empty after 580 + 30 = 610, so the time limit lies between the two.
TEST_F(Gathering, AnUnansweredInvitationExpires)
{
    Home &zoe = add("Zoé"), &naim = add("Naïm");
    befriend(zoe, naim);
    press(zoe, "CreateRoomButton");
    press(zoe, *zoe.seats()[1]);
    press(zoe, *zoe.room()->all<CheckBox>()[0]);
    press(zoe, "SheetCta");
    // Steps the trees in half seconds, which keeps the long wait short: 580 seconds take 1160
    // steps, and 30 more take 60. It returns what Zoé, the first home, then sees in seat 1.
    const auto wait = [this](int seconds) {
        for (int i = 0; i < seconds * 2; i++)
            for (const auto& home : homes)
                home->tree.step(0.5);
        return homes[0]->seats()[1]->kind();
    };
    EXPECT_EQ(wait(580), LobbySeatTag::PENDING);
    EXPECT_EQ(wait(30), LobbySeatTag::EMPTY);
}

TEST_F(Gathering, SeveralFriendsAreInvitedWhenTheRoomIsCreated)
{
    Home &zoe = add("Zoé"), &naim = add("Naïm"), &ines = add("Inès");
    befriend(zoe, naim);
    befriend(zoe, ines);
    // Has to be set before the screen opens, which then starts with Inès already ticked. This
    // explains the 1 in the first hint; the 3 is the number of free seats beside the host in a
    // room for four.
    CreatePrivateGameScreen::preselected_user_id = ines.manager->get_user_id();
    zoe.tree.make_current();
    zoe.go(CreatePrivateGameScreen::SCENE);
    const auto hint = [&] { return zoe.part<Label>("SelectionHint").text(); };
    EXPECT_EQ(hint(), "1 / 3 ami(s) sélectionné(s)");
    // Skips boxes that are already on, since a press would untick Inès. Only Naïm is added, so the
    // count goes from 1 to 2.
    for (CheckBox* box : zoe.tree.current_scene()->all<CheckBox>())
        if (!box->is_on())
            press(zoe, *box);
    EXPECT_EQ(hint(), "2 / 3 ami(s) sélectionné(s)");
    zoe.tree.make_current();
    // The first tab is a room for two. It has one place for a friend, so the selection shrinks
    // from 2 to 1 by itself.
    zoe.choose("PartySizeTabs", 0);
    EXPECT_EQ(hint(), "1 / 1 ami(s) sélectionné(s)") << "only one friend fits in a room for two";

    zoe.tree.make_current();
    // The second tab is a room for three, with places for both friends. The loop ticks the one who
    // was dropped by the smaller size.
    zoe.choose("PartySizeTabs", 1);
    for (CheckBox* box : zoe.tree.current_scene()->all<CheckBox>())
        if (!box->is_on())
            press(zoe, *box);
    // A narrow upright window, chosen before the room opens, makes the later check for cut text on
    // the seats meaningful.
    zoe.turn_to({390, 844});
    press(zoe, "CreateButton");
    run(1);
    ASSERT_TRUE(zoe.room());
    EXPECT_EQ(zoe.seats().size(), 3u);
    for (const int seat : {1, 2}) {
        EXPECT_EQ(zoe.seats()[std::size_t(seat)]->kind(), LobbySeatTag::PENDING);
        // `shown_text()` is what fits on the label and `text()` is the whole text, so a difference
        // means that the end was cut off.
        for (const Label* label : zoe.seats()[std::size_t(seat)]->all<Label>())
            EXPECT_EQ(label->shown_text(), label->text()) << "the text is cut";
    }
    // The creation screen must not stay in the history. Going back from the room leads to the
    // screen for online play and not to a form for a room that already exists.
    EXPECT_EQ(zoe.nav->peek(), ModeSelectOnline::SCENE);
}

// Zoé and Naïm are never made friends here. They meet in a match, leave it, and only then does Zoé
// open the creation screen with Naïm preselected.
TEST_F(Gathering, APreviousOpponentCanBeInvitedWithoutBeingAFriend)
{
    meet(2);
    Home &zoe = *homes[0], &naim = *homes[1];
    press(zoe, "StartButton");
    run(5);
    for (const auto& home : homes) {
        home->tree.make_current();
        home->manager->leave_match_async();
        home->nav->reset(std::string(NavStack::MAIN_MENU_SCENE));
    }
    run(1);
    CreatePrivateGameScreen::preselected_user_id = naim.manager->get_user_id();
    zoe.tree.make_current();
    zoe.go(CreatePrivateGameScreen::SCENE);
    // A room for two has a single place for a guest, so "1 / 1" shows that the preselected
    // opponent fills it.
    zoe.choose("PartySizeTabs", 0);
    EXPECT_EQ(zoe.part<Label>("SelectionHint").text(), "1 / 1 ami(s) sélectionné(s)");
    press(zoe, "CreateButton");
    run(1);
    ASSERT_TRUE(zoe.room());
    EXPECT_EQ(zoe.seats()[1]->kind(), LobbySeatTag::PENDING);
}

// The variant is switched on in the first screen, but the room is created from the next one. The
// title of the room shows that the choice has survived both changes of scene.
TEST_F(Gathering, TheChosenVariantIsKeptWhileFriendsAreInvited)
{
    Home& zoe = add("Zoé");
    zoe.setup->playable_variants = {"runner"};
    zoe.tree.make_current();
    zoe.go(ModeSelectOnline::SCENE);
    zoe.part<Switch>("RunnerRoomToggle").press();
    press(zoe, "InviteFriendsButton");
    press(zoe, "CreateButton");
    run(1);
    ASSERT_TRUE(zoe.room());
    EXPECT_EQ(zoe.part<Label>("TitleLabel").text(), "Salon « Runner »");
}

// Zoé is not in a room here. The message about the lost connection appears at once and is cleared
// after the game has connected again, instead of staying on the screen.
TEST_F(Gathering, ALostConnectionIsShownWhileJoining)
{
    Home& zoe = add("Zoé");
    zoe.network->end_sockets();
    run(0.5);
    EXPECT_EQ(zoe.status(), "Connexion perdue.");
    run(5);
    EXPECT_EQ(zoe.status(), "");
}

// Takes one room through several kinds of interruption, in an order that matters: each part starts
// from the state the previous one leaves. The room has to outlive the absence of its guest, of its
// host and of everyone, and ends only when the back end is restarted.
TEST_F(Gathering, TheRoomWaitsForPlayersWhoLoseTheirConnection)
{
    meet(2);
    Home &zoe = *homes[0], &naim = *homes[1];
    const std::string code = zoe.manager->private_match_code;
    const auto end_line = [](Home& home) {
        home.tree.make_current();
        home.network->end_sockets();
    };
    end_line(naim);
    run(0.5);
    EXPECT_EQ(naim.status(), "Connexion perdue.");
    // An ended connection frees the guest's seat at once. The game then has to join again by
    // itself, and must get into the same room, as the code shows.
    EXPECT_EQ(zoe.seats()[1]->kind(), LobbySeatTag::EMPTY);
    run(5);
    EXPECT_EQ(naim.status(), "En attente de l'hôte — 2/4 joueurs") << "Naïm's game has reconnected by itself";
    EXPECT_EQ(naim.manager->private_match_code, code);

    end_line(naim);
    // Advances one frame at a time to stop as soon as the game has begun to rejoin the match. A
    // larger step could pass this short moment, and the second interruption would no longer hit
    // the reconnection.
    while (naim.manager->coming_match_id().empty())
        run(1.0 / 60);
    end_line(naim); // interrupted again while reconnecting
    naim.part<TextField>("ChatInput").set_text("Vous êtes là ?");
    press(naim, "ChatSend");
    EXPECT_EQ(naim.status(), "Connexion perdue.") << "the room still exists";
    run(5);
    EXPECT_EQ(naim.status(), "En attente de l'hôte — 2/4 joueurs");
    EXPECT_EQ(naim.part<RoomCodeCard>("RoomCodeCard").code(), code);
    EXPECT_EQ(naim.part<TextField>("ChatInput").text(), "Vous êtes là ?") << "the text was not sent, so it stays";

    naim.tree.make_current();
    // Refuses the next hundred attempts, so Naïm cannot come back before the test allows it.
    // Unlike the ended connections above, the broken one leaves him in the room as a player who is
    // waited for.
    naim.network->refused_sockets = 100;
    naim.network->break_sockets();
    run(5);
    EXPECT_EQ(zoe.status(), "On attend que l'autre joueur se reconnecte.");
    EXPECT_TRUE(zoe.part<Button>("StartButton").is_disabled()) << "the back end would refuse to start";
    naim.network->refused_sockets = 0;
    // Leaves enough time for Naïm's next attempt, which does not follow immediately after the
    // refusals stop.
    run(15);
    EXPECT_FALSE(zoe.part<Button>("StartButton").is_disabled());

    zoe.network->set_cut(true); // Zoé sends the code to a friend, and her phone sleeps
    run(20);
    naim.tree.make_current();
    EXPECT_TRUE(naim.seats()[0]->all<AwayBadge>().front()->is_visible());
    // Together with the 20 seconds before, the host is away for 110 seconds. She must keep both
    // the room and her role.
    run(90);
    zoe.network->set_cut(false);
    run(20); // until Zoé's game tries again
    EXPECT_EQ(zoe.status(), "2/4 joueurs — lance quand tu veux.") << "Zoé is still the host";

    // Once Naïm has left, Zoé's lost connection leaves the room without any connected player. It
    // has to wait for her all the same.
    press(naim, "LeaveButton");
    press(naim, *naim.room()->all<LeaveLobbyConfirmModal>()[0]->primary_button());
    end_line(zoe);
    run(0.5);
    EXPECT_EQ(zoe.status(), "Connexion perdue.");
    run(5);
    EXPECT_EQ(zoe.status(), "Il faut être au moins deux pour lancer la partie.") << "also if Zoé was alone";

    // Both games let go of the back end before it restarts. Afterwards Naïm is attached to the one
    // that Zoé's network has started, so that they share a back end again.
    for (const auto& home : homes) {
        home->tree.make_current();
        home->network->use(nullptr);
    }
    zoe.tree.make_current();
    zoe.network->restart();
    naim.tree.make_current();
    naim.network->use(zoe.network->shared_back_end());
    run(10);
    EXPECT_EQ(zoe.status(), "Ce salon n'existe plus.") << "the room ended with the back end";
    press(zoe, "LeaveButton");
    run(1);
    EXPECT_FALSE(zoe.room());
}

// Naïm leaves while his connection is cut, so the back end cannot know it yet and Zoé is told to
// wait for him. Once the connection is back, his seat must be freed, even though he has asked for
// a quick match in the meantime.
TEST_F(Gathering, TheRoomDoesNotWaitForAPlayerWhoLeftWithoutAConnection)
{
    meet(2);
    Home &zoe = *homes[0], &naim = *homes[1];
    naim.network->set_cut(true);
    press(naim, "LeaveButton");
    press(naim, *naim.room()->all<LeaveLobbyConfirmModal>()[0]->primary_button());
    press(naim, "QuickMatchButton");
    run(20);
    EXPECT_EQ(zoe.status(), "On attend que l'autre joueur se reconnecte.");
    naim.network->set_cut(false);
    run(5);
    EXPECT_EQ(zoe.seats()[1]->kind(), LobbySeatTag::EMPTY);
}

TEST_F(Gathering, AQuickMatchIsFoundAfterTheDeviceHasSlept)
{
    Home& zoe = add("Zoé");
    zoe.tree.make_current();
    // Has to come before the line is closed. The silent sockets keep the news from Zoé's game,
    // which still believes in its connection when she presses the button and has to find out and
    // connect again.
    zoe.network->silence_sockets();
    Lines& lines = zoe.network->back_end().lines;
    lines.close(*lines.of(zoe.manager->get_user_id())[0]); // the back end has given the line up
    press(zoe, "QuickMatchButton");
    run(5);
    EXPECT_TRUE(zoe.room());
}

// The two messages belong to two stages: the search first says that it is connecting, and within
// 15 seconds it gives the connection as the reason for the failure.
TEST_F(Gathering, ASearchWithoutAConnectionDoesNotClaimThatNobodyPlays)
{
    Home& zoe = add("Zoé");
    zoe.network->set_cut(true);
    press(zoe, "QuickMatchButton");
    EXPECT_EQ(zoe.status(), "Connexion…");
    run(15);
    EXPECT_EQ(zoe.status(), "Connexion au socket impossible.");
}

// Two players are enough to start, so it is the pause that disables the button here. The room
// itself stays open, and both players read the reason.
TEST_F(Gathering, TheRoomExplainsWhyNoMatchCanBeginBeforeAFailover)
{
    meet(2);
    homes[0]->network->shared_back_end()->part<Matches>().pause();
    run(1);
    for (const auto& home : homes)
        EXPECT_EQ(home->status(), "Le jeu fait une petite pause. La partie commence dans quelques minutes.");
    EXPECT_TRUE(homes[0]->part<Button>("StartButton").is_disabled());
}

// Two back ends run one after the other on the same folder. The second has to find the room of the
// first there, and the three games have to return to it with the code they had before.
TEST_F(Gathering, PlayersReturnToTheirRoomIfTheBackEndRestartsDuringAMatch)
{
    const FreshUserFolder folder;
    // Fixes the path while the fresh folder is in use, and uses it for both back ends. What the
    // first one has saved is thus what the second one reads.
    const auto begin = [place = user_folder().path_of("server")] {
        std::filesystem::create_directories(place);
        auto back_end = std::make_shared<BackEnd>(ServerSettings{.folder = place, .is_development = true});
        open_modules(*back_end);
        return back_end;
    };
    first_back_end = begin();
    meet(3);
    // Gives up the test's own reference. From now on only the networks of the players keep the
    // first back end alive, so it is gone once each of them has been set to `nullptr`, before the
    // second one opens the same folder.
    first_back_end.reset();
    Home& zoe = *homes[0];
    const std::string code = zoe.manager->private_match_code;
    press(zoe, "StartButton");
    run(5);
    ASSERT_EQ(zoe.nav->current_scene_path(), NavStack::MATCH_SCENE);
    for (const auto& home : homes) {
        home->tree.make_current();
        home->network->use(nullptr);
    }
    const auto back_end = begin();
    for (const auto& home : homes) {
        home->tree.make_current();
        home->network->use(back_end);
        service<GameEvents>().connection_lost.emit(); // as after the match has opened
        home->nav->reset(std::string(NavStack::MAIN_MENU_SCENE));
    }
    run(8);
    for (const auto& home : homes) {
        ASSERT_TRUE(home->room());
        EXPECT_EQ(home->manager->private_match_code, code);
    }
    EXPECT_NE(zoe.seats()[2]->kind(), LobbySeatTag::EMPTY) << "all three players are there";
}

// The back end and Zoé's game are made to disagree: the match has dropped her, while her game
// still waits in it. The rejection must lead to a new search and not out of the room.
TEST_F(Gathering, TheSearchGoesOnIfAQuickMatchHasBegunWithoutThePlayer)
{
    Home& zoe = add("Zoé");
    press(zoe, "QuickMatchButton");
    const std::string former = zoe.manager->match_id;
    const auto player = zoe.manager->get_user_id();
    Lines& lines = zoe.network->back_end().lines;
    // Takes Zoé out of the match on the back end's side only, so her game learns nothing until the
    // rejection is emitted below.
    zoe.network->back_end().part<Matches>().find(former)->leave(*lines.of(player)[0]);
    zoe.tree.make_current();
    service<GameEvents>().net_lobby_rejected.emit("lobby_was_away");
    run(2);
    ASSERT_TRUE(zoe.room());
    EXPECT_EQ(zoe.status(), "Recherche d'adversaires — 1/4");
    EXPECT_NE(zoe.manager->match_id, former);
}

TEST_F(Gathering, AQuickMatchIsSearchedAgainIfItsLobbyIsGone)
{
    Home &zoe = add("Zoé"), &naim = add("Naïm");
    // Ends the player's connection, checks that the loss is shown within a tenth of a second, and
    // waits for the game to recover. The player has to be in a room again at the end.
    const auto lose_line = [this](Home& home, double seconds) {
        home.tree.make_current();
        home.network->end_sockets();
        run(0.1);
        EXPECT_EQ(home.status(), "Connexion perdue.");
        run(seconds);
        ASSERT_TRUE(home.room());
    };
    press(zoe, "QuickMatchButton");
    const std::string former = zoe.manager->match_id;
    lose_line(zoe, 2.5);
    EXPECT_EQ(zoe.status(), "Recherche d'adversaires — 1/4");
    EXPECT_NE(zoe.manager->match_id, former) << "the former match ended when Zoé, its only player, was gone";

    press(naim, "QuickMatchButton");
    EXPECT_EQ(naim.manager->match_id, zoe.manager->match_id);
    // The same interruption as before, but now Naïm is in the match too. Zoé has to return to this
    // match, whereas the first time she was alone and got a new one.
    lose_line(zoe, 2.5);
    EXPECT_EQ(naim.manager->match_id, zoe.manager->match_id) << "Naïm has kept the match alive";
    EXPECT_EQ(zoe.manager->match_kind, OnlineMatchType::QUICK);
    // A quick match does not need a press on a start button. With two players, the search goes
    // over into the match by itself.
    run(6);
    EXPECT_EQ(zoe.nav->current_scene_path(), NavStack::MATCH_SCENE);

    // Both players leave the running match first, so that the ranked search starts from the screen
    // for online play.
    for (Home* home : {&zoe, &naim}) {
        home->tree.make_current();
        home->nav->reset(std::string(ModeSelectOnline::SCENE));
        run(2);
    }
    press(zoe, "RankedButton");
    lose_line(zoe, 3);
    EXPECT_EQ(zoe.status(), "Recherche d'adversaires de ton niveau…");
    press(naim, "RankedButton");
    run(32);
    EXPECT_EQ(zoe.nav->current_scene_path(), NavStack::MATCH_SCENE);
}

TEST_F(Gathering, ShowsThatARoomWasLostBeforeItsScreenOpened)
{
    Home& zoe = add("Zoé");
    for (const double seconds_later : {0.1, 5.0}) { // the connection may be back by then
        zoe.tree.make_current();
        // Creates the room through the manager alone, so no room screen is open yet when the
        // connection ends. `enter_lobby()` opens that screen only after the loss, and it must
        // still tell the player about it.
        const auto room = zoe.manager->create_private_match_async(3);
        run(1);
        ASSERT_TRUE(room.is_done());
        zoe.network->end_sockets();
        run(seconds_later);
        zoe.tree.make_current();
        MatchEntry::enter_lobby();
        run(5);
        ASSERT_TRUE(zoe.room());
        EXPECT_EQ(zoe.status(), "Ce salon n'existe plus.");
    }
}

// Leaving a room deletes the saved way back, while a game that is ended by the system keeps it.
// The test covers both cases, and also a saved way back whose room is gone.
TEST_F(Gathering, APlayerCanReturnToARoomAfterTheSystemEndedTheGame)
{
    Home& zoe = add("Zoé");
    press(zoe, "CreateRoomButton");
    const std::string code = zoe.manager->private_match_code;
    const auto noted = user_folder().read(WayBack::SAVE_PATH);
    ASSERT_TRUE(noted);
    zoe.tree.make_current();
    zoe.network->end_sockets();
    zoe.nav->reset(std::string(MainMenu::SCENE));
    run(3);
    EXPECT_FALSE(user_folder().exists(WayBack::SAVE_PATH)) << "Zoé left the room herself";

    // Puts the deleted file back, which gives the state after the system has ended the game.
    // Starting `WayBack` then does what the next start of the game would do.
    user_folder().write(WayBack::SAVE_PATH, *noted);
    // In the first round Zoé returns to the room and then leaves it, which ends it. The second
    // round begins with the same file, but must open no screen and leave no code behind.
    for (const bool is_there : {true, false}) {
        zoe.tree.make_current();
        zoe.tree.start_service<WayBack>();
        run(2);
        EXPECT_EQ(zoe.room() != nullptr, is_there);
        EXPECT_EQ(zoe.manager->private_match_code, is_there ? code : "");
        zoe.tree.make_current();
        zoe.nav->reset(std::string(MainMenu::SCENE));
        run(2);
        user_folder().write(WayBack::SAVE_PATH, *noted); // the room no longer exists the second time
    }

    zoe.nav->reset(std::string(ModeSelectOnline::SCENE));
    run(1);
    press(zoe, "CreateRoomButton");
    ASSERT_TRUE(zoe.room());
    zoe.device.quit();
    // Removes the screen as a shutdown would, after `quit()` has told the game about it. Without
    // that call, this would look like a player who leaves the room, and the file would be deleted.
    zoe.room()->queue_free();
    zoe.tree.step(0);
    EXPECT_TRUE(user_folder().exists(WayBack::SAVE_PATH)) << "the system ends the game, for example at a shutdown";
}

// Each round plays a match for two, ends Naïm's game and starts a new one with his account. The
// seat is taken back first and the question comes second, so refusing has to give up a seat that
// the game already holds again.
TEST_F(Gathering, APlayerCanReturnToAMatchAfterTheSystemEndedTheGame)
{
    struct CountedNotices : Notices {
        void notify_local(const std::string&, const std::string&, const std::string&) override { count++; }
        int count = 0;
    } notices;
    // The player accepts with a connection, accepts while the connection is cut, accepts after the
    // match has ended, or refuses. Only the first two may lead back into the match.
    enum Answer { RETURNS, RETURNS_THROUGH_A_TUNNEL, RETURNS_TOO_LATE, DECLINES };
    for (const Answer answer : {RETURNS, RETURNS_THROUGH_A_TUNNEL, RETURNS_TOO_LATE, DECLINES}) {
        meet(2);
        Home &zoe = *homes[0], &naim = *homes[1];
        press(zoe, "StartButton");
        run(1);
        ASSERT_EQ(naim.nav->current_scene_path(), NavStack::MATCH_SCENE);
        auto noted = user_folder().read_json(WayBack::SAVE_PATH);
        ASSERT_TRUE(noted && noted->contains("seat"));
        (*noted)["user_id"] = naim.manager->get_user_id(); // all players share one folder in this test
        const std::string match_id = naim.manager->match_id;

        // The system ends Naïm's game, and he restarts it.
        naim.tree.make_current();
        // Has to come before the home is destroyed, so that the end of the game does not count as
        // leaving the match. After `pop_back()`, `naim` refers to nothing and only `again` may be
        // used.
        naim.device.quit();
        homes.pop_back();
        Home& again = add("Naïm again");
        // The seat belongs to the account and not to the device, so the new home has to log in as
        // Naïm.
        const auto account = again.manager->login_email_async("Naïm@example.com", "12345678");
        run(1);
        ASSERT_TRUE(account.is_done() && account.result().ok);
        // Acts as a start of the game with a saved match. The file is written after the change of
        // scene, because leaving a room for the main menu deletes it.
        const auto start = [&] {
            again.tree.make_current();
            again.nav->reset(std::string(MainMenu::SCENE));
            user_folder().write_json(WayBack::SAVE_PATH, *noted);
            again.tree.start_service<WayBack>();
            run(2);
        };
        again.network->set_cut(answer == RETURNS_THROUGH_A_TUNNEL);
        start();
        if (answer == RETURNS_THROUGH_A_TUNNEL) {
            // With the two seconds in `start()`, the connection has been cut for 8.5 seconds when
            // it returns. `WayBack` must still be trying by then.
            run(6.5);
            again.network->set_cut(false); // the reply arrives between two tries
            run(10);
        }
        again.tree.make_current();
        again.nav->reset(std::string(ModeSelectOnline::SCENE)); // Naïm is just opening this screen
        run(1);
        EXPECT_EQ(again.manager->match_id, match_id) << "the seat is taken back before the question is answered";
        EXPECT_TRUE(user_folder().exists(WayBack::SAVE_PATH))
            << "the seat can be taken back again after another restart";
        // Searches the whole tree, since the scene has just been changed and the question has to
        // be visible all the same. Other confirm modals may exist without being shown, so only a
        // shown one counts.
        ConfirmModal* question = nullptr;
        for (ConfirmModal* modal : again.tree.root().all<ConfirmModal>())
            if (modal->is_shown())
                question = modal;
        ASSERT_TRUE(question);
        again.network->set_cut(answer == RETURNS_THROUGH_A_TUNNEL);
        if (answer == RETURNS_TOO_LATE) {
            zoe.tree.make_current();
            zoe.manager->leave_match_async(); // this ends the match
            run(1);
        }
        if (answer == DECLINES)
            press(again, *question->tertiary_button());
        press(again, *question->primary_button());
        if (answer == RETURNS_THROUGH_A_TUNNEL) {
            // The yes is given without a connection. It must not be lost during these 12 seconds,
            // and has to take effect within the 9 seconds after the connection returns.
            run(12);
            again.network->set_cut(false);
            run(9);
        }
        run(1);
        const bool is_back = answer == RETURNS || answer == RETURNS_THROUGH_A_TUNNEL;
        EXPECT_EQ(again.nav->current_scene_path(), is_back ? NavStack::MATCH_SCENE : ModeSelectOnline::SCENE);
        const OnlineMatch* match = zoe.network->back_end().part<Matches>().find(match_id);
        // An ended match may already have been removed, so a null pointer counts as over. In a
        // match for two, one departure is enough to end it.
        EXPECT_EQ(!match || match->is_over(), !is_back) << "declining means leaving the match";
        if (is_back) {
            EXPECT_EQ(again.setup->local_seat, 2);
            EXPECT_FALSE(again.setup->spectating);
        } else if (answer == RETURNS_TOO_LATE) {
            EXPECT_EQ(again.manager->match_id, "") << "the player can join another match";
        } else {
            // Provided only now, so the counter starts with the message about the ended match and
            // misses what was shown before.
            again.tree.provide_service<Notices>(notices);
            start();
            EXPECT_EQ(again.manager->match_id, "") << "the match is over";
            EXPECT_EQ(again.nav->current_scene_path(), MainMenu::SCENE);
            EXPECT_EQ(notices.count, 1);
            (*noted)["began_at_ms"] = int_in(*noted, "began_at_ms") - 24 * 3600'000;
            // The start of the match has been moved back by 24 × 3,600,000 ms, which is one day.
            // The result is too old to be announced, so the counter stays at 1.
            start();
            EXPECT_EQ(notices.count, 1) << "there is no message about a match of the day before";
        }
        // The next round calls `meet(2)` and expects its two players at the indexes 0 and 1, so
        // the list has to be empty.
        while (!homes.empty())
            homes.pop_back();
    }
}

// Zoé wins because Naïm leaves, but her connection is cut at that moment. She is first sent to the
// main menu with the message about the connection, and has to learn the result once she is
// connected again.
TEST_F(Gathering, PlayersLearnThatTheyHaveWonWhileTheirConnectionWasLost)
{
    struct KeptNotices : Notices {
        void notify_local(const std::string& title, const std::string&, const std::string&) override { last = title; }
        std::string last;
    } notices;
    meet(2);
    Home &zoe = *homes[0], &naim = *homes[1];
    press(zoe, "StartButton");
    run(1);
    zoe.tree.make_current();
    zoe.tree.provide_service<Notices>(notices);
    zoe.network->set_cut(true);
    naim.tree.make_current();
    naim.manager->leave_match_async(); // this ends the match
    // Long enough for Zoé's game to give up the match. Only then does it leave the match screen.
    run(70);
    EXPECT_EQ(zoe.nav->current_scene_path(), NavStack::MAIN_MENU_SCENE);
    EXPECT_EQ(notices.last, "Connexion perdue.");
    zoe.network->set_cut(false);
    run(10);
    EXPECT_EQ(notices.last, "Victoire !");
}

// Checks that the way back neither disturbs what the player is doing nor is forgotten: it waits
// for the end of a local match, gives way to a new room, and keeps its file while there is no
// connection.
TEST_F(Gathering, APlayerWhoStartedAnotherMatchIsNotAskedToReturn)
{
    meet(2);
    press(*homes[0], "StartButton");
    run(1);
    auto noted = user_folder().read_json(WayBack::SAVE_PATH);
    ASSERT_TRUE(noted);
    (*noted)["user_id"] = homes[1]->manager->get_user_id(); // all players share one folder in this test

    // Naïm's phone has ended the game in a tunnel. There, he starts a match against the computer.
    Home& again = add("Naïm again");
    again.manager->login_email_async("Naïm@example.com", "12345678");
    run(1);
    again.tree.make_current();
    again.setup->mode = GameSetup::VS_COMPUTER;
    again.setup->freestyle_variant = FreestyleVariant::ARSENAL;
    again.nav->reset(std::string(NavStack::MATCH_SCENE));
    run(2);
    again.tree.make_current();
    user_folder().write_json(WayBack::SAVE_PATH, *noted);
    again.tree.start_service<WayBack>();
    run(2);
    // While the local match runs, the seat is not taken back. The variant shows that the setup of
    // this match has not been overwritten by the online one.
    EXPECT_EQ(again.manager->match_id, "");
    EXPECT_EQ(again.setup->freestyle_variant, FreestyleVariant::ARSENAL);
    again.tree.make_current();
    again.nav->reset(std::string(MainMenu::SCENE));
    run(3);
    EXPECT_NE(again.manager->match_id, "") << "the question comes once the other match is closed";

    // He says yes in the next tunnel, but then prefers to open a room.
    again.network->set_cut(true);
    for (ConfirmModal* modal : again.tree.root().all<ConfirmModal>())
        if (modal->is_shown())
            press(again, *modal->primary_button());
    again.tree.make_current();
    again.nav->reset(std::string(ModeSelectOnline::SCENE));
    run(1);
    // The accepted return is still open when the connection comes back, and the player creates a
    // room at the same moment. The room has to win and keep its own match and code.
    again.network->set_cut(false);
    press(again, "CreateRoomButton");
    run(3);
    ASSERT_TRUE(again.room());
    EXPECT_NE(again.manager->private_match_code, "") << "the way back has cleared what belongs to the room";

    // If he closes the game in the tunnel, the next start still offers the seat.
    again.tree.make_current();
    again.manager->leave_match_async();
    run(1);
    again.network->set_cut(true);
    // Cuts off the existing connection too, so that `WayBack` starts without any way to ask the
    // back end. An unknown answer must not delete the file.
    again.network->end_sockets();
    again.tree.make_current();
    user_folder().write_json(WayBack::SAVE_PATH, *noted);
    again.tree.start_service<WayBack>();
    run(3);
    EXPECT_TRUE(user_folder().exists(WayBack::SAVE_PATH));
}

// The first part holds the room's screen in five windows, upright and wide. The second part uses a
// turning sign to tell whether the seats are still being drawn.
TEST_F(Gathering, TheRoomFitsEveryScreenAndIsRedrawnOnlyWhenNecessary)
{
    meet(3);
    Home& zoe = *homes[0];
    zoe.tree.make_current();
    zoe.manager->private_match_code = "MWMQWM"; // the widest letters
    service<GameEvents>().net_ranked_matched.emit();
    for (const Vec2 window : {Vec2(320, 568), {320, 640}, {568, 320}, {390, 844}, {844, 390}}) {
        zoe.tree.make_current();
        zoe.hold(window);
        for (const char* name : {"RoomCode", "Seats", "StatusLabel", "StartButton", "LeaveButton", "ChatInput"}) {
            const Rect place = zoe.part(name).interface_rect();
            // Checks the left and right edges only, as the content may be scrolled vertically.
            EXPECT_TRUE(place.position.x >= 0 && place.end().x <= zoe.metrics->viewport_size.x) << name << window.x;
        }
        // Compares the height, so only the window of 320 × 568 is exempt. The one of 568 × 320 has
        // a height of 320 and must show the button.
        if (window.y != 568)
            EXPECT_LE(zoe.part("StartButton").interface_rect().end().y, window.y) << "visible without scrolling";
        const auto& code = zoe.part<Label>("RoomCode");
        // The half unit allows for rounding in the layout.
        EXPECT_LE(code.natural_width(), code.size().x + 0.5f) << "the code is not cut off";
    }
    const auto turned = [&] { return zoe.seats()[0]->pawn_view().world()->find<Node3D>("Sign")->rotation().y; };
    // Compares the angle of the sign before and after one second. An unchanged angle means that
    // the view has stopped moving.
    const auto turns = [&] {
        const float before = turned();
        run(1);
        return turned() != before;
    };
    EXPECT_TRUE(turns());
    // Without news in the room, the movement has to stop during this time. The emote below has to
    // start it again.
    run(30);
    EXPECT_FALSE(turns());
    zoe.tree.make_current();
    service<GameChatManager>().send_emote("👏");
    run(1);
    EXPECT_TRUE(turns()) << "the message arrived";
}

TEST_F(Gathering, LeavingTheScreenAlsoLeavesTheRoom)
{
    Home& zoe = add("Zoé");
    auto& network = *zoe.manager;
    // Goes back after 0 to 7 frames, so that creating the room is interrupted at different stages.
    // Both results are allowed, but they have to agree: a match without a room's screen would keep
    // a seat for someone who is gone.
    for (int frames = 0; frames < 8; frames++) { // after this many frames, Zoé changes her mind
        zoe.go(CreatePrivateGameScreen::SCENE);
        zoe.part<Button>("CreateButton").press();
        zoe.step(frames);
        zoe.nav->back();
        run(2);
        EXPECT_EQ(network.match_id.empty(), !zoe.room()) << frames;
        zoe.tree.make_current();
        zoe.nav->reset(std::string(ModeSelectOnline::SCENE));
        run(1);
        zoe.tree.make_current();
    }

    // The navigation now records its target instead of opening it. The room is created but its
    // screen never appears, so the match has to be given up and the button released.
    zoe.nav->simulated = true; // prevents the next screen from opening
    press(zoe, "CreateRoomButton");
    run(1);
    EXPECT_EQ(zoe.nav->simulated_scene, MatchEntry::LOBBY_SCENE);
    EXPECT_EQ(network.match_id, "");
    EXPECT_FALSE(zoe.part<Button>("CreateRoomButton").is_disabled()) << "the player can try again";
    EXPECT_FALSE(zoe.part("CancelSearchButton").is_visible());

    zoe.nav->simulated = false;
    press(zoe, "QuickMatchButton");
    run(1);
    ASSERT_TRUE(zoe.room());
    zoe.nav->simulated = true;
    // Waits in steps of one second, for 20 seconds at the most, until the search has started a
    // match.
    for (int i = 0; i < 20 && network.last_match_start().empty(); i++)
        run(1);
    EXPECT_EQ(zoe.nav->simulated_scene, NavStack::MATCH_SCENE);
    // Going on to the match also leaves the room's screen, but here the match has to be kept. It
    // is given up only when the main menu is opened instead.
    EXPECT_NE(network.match_id, "");
    zoe.nav->simulated = false;
    zoe.tree.make_current();
    zoe.nav->push(std::string(NavStack::MAIN_MENU_SCENE)); // the loading screen leads here if it fails
    run(1);
    EXPECT_EQ(network.match_id, "");
}
