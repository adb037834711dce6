/*
 * Plays through the pause menu of a running match: opening and closing it, its settings rows, the
 * question before quitting, changes to the win format and handing a seat to the computer. Each
 * test opens a match first, then reaches the menu through the HUD's pause button or choose(), and
 * reads the result from the menu, the topmost dialog or the turn state. Taps and keys need
 * simulated frames to take effect, so step() stands between an action and most checks. Dialogs
 * stay open until answered or dismissed with Escape, so a test has to close one before it starts
 * the next case.
 */
#include "game/interface/settings_screen/settings_menu.h"
#include "game/interface/widgets/kit/segmented_tabs.h"
#include "game/table/pause/ai_handoff_modal.h"
#include "tests/table/pause/paused_match.h"

TEST_F(PausedMatch, TheMenuClosesWithATapOnTheBoardBesideIt)
{
    open();
    // The panel is 288 wide in the first two windows and 252 in the one that is only 300 wide,
    // which leaves a strip of board to tap in each of them.
    for (const auto& [window, width] :
        {std::pair<Vec2, float>{{390, 844}, 288.f}, {{844, 390}, 288}, {{300, 600}, 252}}) {
        hold(window);
        hud->pause_button().press();
        step(20);
        EXPECT_EQ(menu().find<PanelBox>("")->interface_rect().end().x, width);
        // With a width of 288, x = 4 hits the panel and must change nothing, while x = 308 hits
        // the board beside it. In the narrowest window the second tap is at 272, still inside the
        // 300.
        tap({4, 300});
        EXPECT_TRUE(menu().is_open());
        tap({width + 20, 300});
        EXPECT_FALSE(menu().is_open());
        EXPECT_EQ(turns().state(), TurnState::WAITING_FOR_ROLL)
            << "the tap that closes the menu must not roll the dice";
        step(20);
        EXPECT_FALSE(menu().is_shown());
    }
}

TEST_F(PausedMatch, ADoubleTapThatClosesTheMenuDoesNotRoll)
{
    open();
    hud->pause_button().press();
    step(20);
    // x = 350 lies to the right of a panel 288 wide, so the first tap closes the menu.
    const Vec2 place{350, 300};
    tap(place);
    step(20);
    EXPECT_FALSE(menu().is_shown());
    // The menu has already gone when the second tap arrives, yet the tap must not count as a roll.
    // The same tap does roll 40 steps later, so the board ignores taps for a short time only.
    tap(place);
    EXPECT_TRUE(turns().can_local_player_roll());
    step(40);
    tap(place);
    EXPECT_FALSE(turns().can_local_player_roll());
}

TEST_F(PausedMatch, TheEscapeKeyGoesBackStepByStep)
{
    open();
    choose("SettingsButton");
    EXPECT_TRUE(dynamic_cast<SettingsMenu*>(nav->topmost_popup()));
    key(Key::ESCAPE);
    EXPECT_FALSE(nav->topmost_popup());
    hud->pause_button().press();
    // One Escape closes the menu, the next asks whether to quit and the third withdraws that
    // question. None of them may leave the match.
    key(Key::ESCAPE);
    EXPECT_FALSE(menu().is_open());
    key(Key::ESCAPE);
    EXPECT_EQ(question(), "Quitter la partie ?");
    key(Key::ESCAPE);
    EXPECT_EQ(question(), "");
    EXPECT_EQ(tree.current_scene(), match);
}

TEST_F(PausedMatch, QuickTapsOnTheRowThatLeavesOnlyAsk)
{
    open();
    roll(1, 2);
    // The dialog covers different parts of the menu at different heights, so several are tried to
    // catch one of its buttons appearing under the finger.
    for (const float height : {800.f, 900.f, 1000.f, 1024.f, 1100.f}) {
        SCOPED_TRACE(height);
        hold({768, height});
        hud->pause_button().press();
        step(20);
        // The place is measured once, before the first tap. The second and third tap, 8 steps
        // apart, hit whatever lies there by then and must not answer the question.
        const Vec2 place = row("QuitButton").center();
        for (int i = 0; i < 3; i++) {
            tap(place);
            step(8);
        }
        EXPECT_EQ(question(), "Quitter la partie ?");
        EXPECT_EQ(tree.current_scene(), match);
        // Withdraws the question, so that the next height starts without a dialog.
        key(Key::ESCAPE);
    }
}

TEST_F(PausedMatch, MotionRowsStepThroughTheirSettings)
{
    open();
    // Starts the speed at 3 so that one press has to wrap round to 1.
    settings->pawn_motion_speed = 3;
    settings->drag_magnet_level = 2;
    hud->pause_button().press();
    for (const char* name : {"MotionModeButton", "MotionSpeedButton", "DragMagnetButton"})
        row(name).press();
    EXPECT_EQ(row("MotionModeButton").text(), "Pions : Saut direct");
    EXPECT_EQ(row("MotionSpeedButton").text(), "Vitesse : 1×");
    EXPECT_EQ(row("DragMagnetButton").text(), "Aimantation : Normale");
    EXPECT_EQ(settings->pawn_motion_speed, 1);

    row("MotionModeButton").press();
    // The mode is changed behind the menu's back, so the rows must be refreshed by hand. Online
    // the label says "Mes pions", and the second press has brought the motion back to "Case par
    // case".
    setup->mode = GameSetup::ONLINE;
    menu().refresh_motion_rows();
    step();
    EXPECT_EQ(row("MotionModeButton").text(), "Mes pions : Case par case");
    EXPECT_EQ(row("MotionModeButton").size().y, row("MotionSpeedButton").size().y) << "the text fits on one line";
}

TEST_F(PausedMatch, WarnsOnlyPlayersWhoHaveNotFinishedAnOnlineMatch)
{
    open();
    setup->mode = GameSetup::ONLINE;
    setup->local_seat = 1;
    // Reads the warning label, the second in the dialog, before answer(false) closes the dialog.
    // The match goes on, so the lambda can be called again.
    const auto is_warned = [&] {
        choose("QuitButton");
        const bool is_warned = dialog().all<Label>().at(1)->is_shown();
        answer(false);
        return is_warned;
    };
    EXPECT_TRUE(is_warned());
    // Seat 0 finishes first, but the local player has seat 1 and would still lose something by
    // leaving. The warning ends once seat 1 itself is ranked.
    service<GameEvents>().player_finished_ranked.emit(0, 1);
    EXPECT_TRUE(is_warned());
    service<GameEvents>().player_finished_ranked.emit(1, 2);
    EXPECT_FALSE(is_warned());
}

TEST_F(PausedMatch, TheWinFormatChangesNowOrAfterTheTurn)
{
    open();
    choose("WinFormatButton");
    EXPECT_EQ(question(), "Classement complet ?");
    answer(true);
    EXPECT_EQ(turns().rules().win_format, WinFormat::FULL_RANKING);

    // The pair must be set before the roll is requested. With a turn under way, the new format is
    // only noted, and the row says that it comes at the end of the turn.
    match->dice().set_forced_pair(6, 3);
    turns().request_roll();
    choose("WinFormatButton");
    answer(true);
    hud->pause_button().press();
    EXPECT_EQ(row("WinFormatButton").text(), "Victoire : Premier arrivé (fin du tour)");
    // Choosing the row while a change is pending offers to cancel it. Accepting resets the pending
    // format to -1 and keeps the full ranking set earlier.
    choose("WinFormatButton");
    EXPECT_EQ(question(), "Annuler ?");
    answer(true);
    EXPECT_EQ(turns().get_pending_win_format(), -1);
    EXPECT_EQ(turns().rules().win_format, WinFormat::FULL_RANKING);
}

TEST_F(PausedMatch, KeysDoNothingBehindAQuestion)
{
    hold({1280, 720});
    open({{0, -1, PawnState::RING, 3}, {1, -1, PawnState::RING, 9}});
    const auto is_open = [this] { return part<Control>("HistoryPanel").is_visible(); };
    // The first pass asks the question and expects H and D to do nothing. The second closes it and
    // expects the same keys to open the history and roll the dice, which proves that the question
    // was what held them back.
    for (const bool is_asked : {true, false}) {
        if (is_asked)
            key(Key::ESCAPE);
        else
            answer(false);
        EXPECT_EQ(question(), is_asked ? "Quitter la partie ?" : "");
        key(Key::H);
        EXPECT_EQ(is_open(), !is_asked);
        key(Key::D);
        EXPECT_EQ(turns().state() == TurnState::WAITING_FOR_ROLL, is_asked);
    }
}

TEST_F(PausedMatch, ASeatCanBeHandedToTheComputerAndBack)
{
    seat(2);
    open();
    choose("AiHandoffButton");
    // The reference is used again after the dialog has been closed and reopened, so the modal has
    // to be the same object each time.
    auto& modal = dynamic_cast<AiHandoffModal&>(dialog());
    EXPECT_EQ(modal.selected_seat(), 0);
    // Tab1 is the second tab, not seat 1: pressing it selects seat 2, as the checks of is_ai(2)
    // show.
    modal.find<SegmentedTabs>("SeatTabs")->find<Button>("Tab1")->press();
    const std::string summary = modal.find<Label>("Summary")->text();
    EXPECT_TRUE(summary.starts_with("Rouge sera joué par l'IA (moyen)")) << summary;
    EXPECT_EQ(summary.find("Il ne restera que des IA"), std::string::npos);
    answer(false);
    EXPECT_FALSE(setup->is_ai(2));

    choose("AiHandoffButton");
    modal.find<SegmentedTabs>("SeatTabs")->find<Button>("Tab1")->press();
    answer(true);
    EXPECT_TRUE(setup->is_ai(2));
    EXPECT_EQ(setup->difficulty_for(2), AiDifficulty::GREEDY);

    // One person is left, so there is no seat to choose and the summary warns that only computers
    // would remain.
    choose("AiHandoffButton");
    EXPECT_FALSE(modal.find("SeatTabs")->is_visible());
    EXPECT_NE(modal.find<Label>("Summary")->text().find("Il ne restera que des IA"), std::string::npos);
    key(Key::ESCAPE);

    hud->reclaim_requested.emit(1);
    EXPECT_EQ(question(), "") << "no computer player has that seat";
    hud->reclaim_requested.emit(2);
    step(20);
    EXPECT_EQ(question(), "Reprendre la main ?");
    answer(true);
    EXPECT_FALSE(setup->is_ai(2));
}
