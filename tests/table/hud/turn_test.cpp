/*
 * Plays scripted matches on a simulated phone and checks what the heads-up display says, shows and
 * leaves uncovered. A test prepares the setup, the settings and the window, calls open() to enter
 * the scene, then forces dice through roll() or hands server messages to the turn manager, and
 * reads widgets back by name. The rules move on as soon as a roll is requested, while the board
 * shows it over many frames; roll() and show() wait for that, and tests that call request_roll()
 * alone look at the time in between. open() looks the scene and the display up anew, so references
 * from part() are taken after it.
 */
#include "game/ludo/match/match_people.h"
#include "game/table/board/board_roll_trigger.h"
#include "game/table/board/dice/board_dice_3d.h"
#include "game/table/hud/dice/die_button.h"
#include "game/table/hud/turn/turn_prompt.h"
#include "tests/table/hud/table.h"

using enum PawnState;

using PlayerHUDTest = HudTable;

// Walks one turn through its prompts: roll, rolling, roll again, choose a pawn, choose a value.
// Two pawns stand on the ring so that a real choice remains and the game doesn't move by itself.
TEST_F(PlayerHUDTest, ExplainsWhatToDoInEachState)
{
    open({{0, -1, RING, 20}, {1, -1, RING, 30}});
    EXPECT_EQ(part<Label>("TurnLabel").text(), "Au tour de Bleu");
    EXPECT_EQ(helper(), "Lance les dés");
    match->dice().set_forced_pair(6, 6);
    turns().request_roll();
    // No frame has passed since the request, so the prompt has to change together with the state.
    EXPECT_EQ(helper(), "Lancer en cours…");
    show();
    EXPECT_EQ(helper(), "Double six ! Relance encore");
    roll(3, 5);
    EXPECT_EQ(helper(), "Choisis un pion à déplacer");
    // The double six earned another roll and its dice stayed in the pool: 6, 6, 3 and 5 make four
    // buttons.
    EXPECT_EQ(dice().size(), 4u);
    ASSERT_TRUE(turns().set_active_pawn(0));
    EXPECT_EQ(helper(), "Choisis la valeur à appliquer");
    turns().apply_die_to_active_pawn(dice()[2]->pool_id());
    EXPECT_EQ(helper(), "");
    show();
    // Dice are left after the move, so letting go of the pawn leads back to the choice of a pawn.
    turns().clear_active_pawn();
    EXPECT_EQ(helper(), "Choisis un pion à déplacer");
    // An override only hides the prompt of the state, which returns when the override is taken
    // away.
    hud->set_helper_override("Choisis une case");
    EXPECT_EQ(helper(), "Choisis une case");
    hud->set_helper_override("");
    EXPECT_EQ(helper(), "Choisis un pion à déplacer");
}

// Seat 0 is to roll in both checks. Only the local seat changes, so the same turn is worded as
// news for seat 1 and as an order for seat 0.
TEST_F(PlayerHUDTest, TellsWhatAnotherDevicesPlayerDoesInsteadOfGivingOrders)
{
    open({{0, -1, RING, 20}, {1, -1, RING, 30}});
    setup->mode = GameSetup::ONLINE;
    setup->local_seat = 1;
    EXPECT_EQ(turn_prompt(turns(), 0), "En attente du lancer");
    setup->local_seat = 0;
    EXPECT_EQ(turn_prompt(turns(), 0), "Lance les dés");
}

// The rule is set before open(), so the whole match is played with it. Under it a single six earns
// another roll, and the texts must speak of a six and not of a double.
TEST_F(PlayerHUDTest, CallsASixNoDoubleSixIfOneOfTwoDiceIsEnoughToRollAgain)
{
    setup->rules.reroll_rule = RerollRule::ON_SIX;
    open({{0, -1, RING, 20}, {1, -1, RING, 30}});
    roll(6, 2);
    EXPECT_EQ(helper(), "Six ! Relance encore");
    roll(6, 1);
    // The six may be on either die: 6-2, 6-1 and 3-6 are three rolls in a row with a six, and the
    // third one costs the turn.
    roll(3, 6);
    EXPECT_EQ(part<TurnNote>("TurnNote").text(), "Trois six de suite : Bleu perd son tour");
    EXPECT_EQ(part<HistoryPanel>("HistoryPanel").entries()[0].detail(), "Bust (trois six)");
}

// Several people share the device, so a new win format has to wait for consent, and a badge shows
// that it does. The badge must fit in beside the history button in low windows without shifting
// it.
TEST_F(PlayerHUDTest, KeepsItsButtonsInPlaceWhileANewWinFormatWaits)
{
    seat(4);
    for (const Vec2 window : {Vec2{844, 390}, {568, 320}}) {
        hold(window);
        open({{0, -1, RING, 20}, {1, -1, RING, 30}});
        roll(2, 3);
        // Measured before the request, as the place that the button has to keep.
        const Rect button = part<Control>("HistoryToggleButton").interface_rect();
        turns().request_win_format_change(int(WinFormat::FULL_RANKING));
        // Without a waiting change, the comparison below would pass without proving anything.
        ASSERT_GE(turns().get_pending_win_format(), 0);
        step(2);
        EXPECT_EQ(part<Control>("HistoryToggleButton").interface_rect(), button);
        EXPECT_LE(part<Control>("WinFormatBadge").interface_rect().end().x, window.x);
    }
}

// With no pawn out, a 1 and a 2 allow no move. The rules pass the turn to seat 1 within
// request_roll(), but the label keeps naming Bleu until the board has caught up.
TEST_F(PlayerHUDTest, NamesTheNextSeatAfterTheLastMoveWasShown)
{
    open();
    match->dice().set_forced_pair(1, 2);
    turns().request_roll();
    EXPECT_EQ(turns().active_player(), 1);
    EXPECT_EQ(part<Label>("TurnLabel").text(), "Au tour de Bleu");
    show();
    EXPECT_EQ(part<Label>("TurnLabel").text(), "Au tour de Vert");
    EXPECT_EQ(helper(), "L'IA réfléchit…");
}

// The language changes while the scene is running, so texts that are already on screen have to be
// replaced without another open().
TEST_F(PlayerHUDTest, FollowsAChangeOfLanguage)
{
    open();
    settings->language_code = "en";
    step(2);
    EXPECT_EQ(part<Label>("TurnLabel").text(), "Blue to play");
}

namespace {

// Gives the same name for every seat and user. It begins with a vowel, so that the French sentence
// needs "d'" in place of "de".
struct Friend : MatchPeople {
    std::string display_name(int) const override { return "Éloïse"; }
    std::string user_id(int) const override { return "7"; }
    std::string name_of_user(const std::string&) const override { return "Éloïse"; }
    void open_card(int) override { }
};

}

TEST_F(PlayerHUDTest, TellsSpectatorsWhoseMatchTheyWatch)
{
    Friend watched;
    tree.provide_service<MatchPeople>(watched);
    setup->spectating = true;
    setup->spectate_target_user_id = "7";
    hold({320, 640});
    open();
    step(2);
    // The reference is kept across the change of language below, so this very label has to take
    // the new text.
    const auto& label = *part<SpectatorInfo>("SpectatorInfo").all<Label>()[0];
    EXPECT_EQ(label.text(), "Tu regardes la partie d'Éloïse");
    EXPECT_LT(label.size().y, 40) << "two lines, even on the narrowest phone";
    settings->language_code = "en";
    step(2);
    EXPECT_EQ(label.text(), "You are watching Éloïse's match");
}

// An unfolded phone is almost square. The board has to be wider than 0.6 × 884, about 530, in a
// window that is only 717 high.
TEST_F(PlayerHUDTest, ShowsSpectatorsALargeBoardOnUnfoldedPhones)
{
    setup->spectating = true;
    hold({884, 717});
    open();
    EXPECT_GT(match->camera().board_rect_at_rest().size.x, 0.6f * 884);
}

// The scene is opened once and then resized, so the board has to find its new place in a running
// match. The panels checked are those that the display itself reports as obstacles.
TEST_F(PlayerHUDTest, DoesNotCoverTheBoard)
{
    open();
    for (const Vec2 window : {Vec2{390, 844}, {844, 390}, {768, 1024}, {1280, 720}}) {
        hold(window);
        const Rect board = match->camera().board_rect_at_rest();
        for (const Control* panel : hud->view_inset_obstacles())
            EXPECT_TRUE(board.intersection(panel->interface_rect()).is_empty())
                << panel->name() << " at " << window.x << " × " << window.y;
        // Compares the shorter sides, so one limit serves both orientations: at 844 × 390 the
        // board must exceed 0.6 × 390 = 234.
        EXPECT_GT(std::min(board.size.x, board.size.y), 0.6f * std::min(window.x, window.y)) << window.x;
    }
}

namespace {

// A screen for the tests that keep room for a notch. Entries that leave the notch out, such as
// {{1024, 768}}, may use their full width.
struct Phone {
    Vec2 size;
    float notch = 0; ///< kept free on both sides, as some phones do
};

}

TEST_F(PlayerHUDTest, LeavesRoomForALargeBoardWithDiceBesideIt)
{
    settings->validate_moves_enabled = true;
    settings->board_view_mode = SettingsManager::TOP_DOWN;
    for (const auto& [size, notch] : {Phone{{844, 390}, 47}, {{874, 402}, 62}, {{1024, 768}}}) {
        hold(size);
        // The notch is taken off on both sides: 844 with a notch of 47 leaves 750, from x = 47 to
        // x = 797. The metrics are refreshed afterwards, so that the scene opens with the new
        // area.
        device.script().safe_area = {{notch, 0}, size - Vec2(2 * notch, 0)};
        metrics->refresh();
        open();
        step(60);
        // At 844 × 390 this asks for a board more than 226 high, although the dice and the buttons
        // to confirm moves need room too.
        EXPECT_GT(match->camera().board_rect_at_rest().size.y, 0.58f * size.y) << size.x;
    }
}

// Upright and sideways windows, from small phones to a desktop size.
static constexpr Vec2 SCREENS[] = {{390, 844}, {360, 640}, {844, 390}, {667, 375}, {740, 360}, {1280, 720}};

// Rolls a 1 and a 2 with no pawn out, which brings up the note about the missing six, and checks
// that the note, the dice and the texts leave each other room.
TEST_F(PlayerHUDTest, TheTurnTextIsNotCovered)
{
    for (const int people : {1, 4})
        for (const Vec2 window : SCREENS) {
            SCOPED_TRACE(fmt::format("{} people, {} x {}", people, window.x, window.y));
            // The count 1 stands for the match against the computer that the fixture has set up.
            // seat() is not undone between passes, so that case has to come first.
            if (people > 1)
                seat(people);
            hold(window);
            open();
            roll(1, 2);
            step(20);
            const auto& note = part<TurnNote>("TurnNote");
            ASSERT_TRUE(note.is_shown());
            EXPECT_EQ(note.text(), "Bleu : il faut un 6");
            const Rect dice = BoardDice3D::find_active(tree)->resting_rect();
            // Dice and note may overlap when one person plays the computer; only a shared device
            // has to keep them apart.
            EXPECT_TRUE(people == 1 || note.interface_rect().intersection(dice).is_empty());
            int shown_texts = 0;
            for (const char* name : {"TurnLabel", "TurnHelperLabel", "DicePrompt"})
                if (const auto& text = part<Label>(name); text.is_shown()) {
                    shown_texts++;
                    const Rect place = text.interface_rect();
                    EXPECT_TRUE(place.intersection(note.interface_rect()).is_empty()) << name;
                    // The part of the text inside the window equals the whole text only if nothing
                    // sticks out.
                    EXPECT_TRUE((Rect{{}, window}).intersection(place) == place) << name;
                }
            EXPECT_EQ(shown_texts, 2) << "whose turn it is, and what to do";
        }
}

// Brings together what competes for room: the pause button, the clock, a long helper text and
// thrown dice, in windows whose shorter side is 320.
TEST_F(PlayerHUDTest, ThrownDiceAreVisibleOnTheSmallestPhone)
{
    for (const Vec2 window : {Vec2{320, 640}, {640, 320}}) {
        hold(window);
        open({{4, 1, RING, 20}}, 1); // the dice of this seat fly towards the player's text
        hud->pause_button().show();
        roll(3, 5);
        service<GameEvents>().turn_timer_started.emit(20); // leaves no room for the text in the upper bar
        hud->set_helper_override("Il reste un dé à jouer : choisis un pion");
        step(60);
        const Rect text = hud->turn_text_global_rect();
        // An empty rectangle overlaps nothing, so a missing text would pass the next check.
        EXPECT_FALSE(text.is_empty());
        EXPECT_TRUE(text.intersection(BoardDice3D::find_active(tree)->resting_rect()).is_empty()) << window.x;
    }
}

// The window shrinks after open(), so this is about moving a display that is already laid out.
TEST_F(PlayerHUDTest, TheTextDoesNotCoverTheDiceInALowWindow)
{
    open();
    hold({360, 640});
    const Rect text = part<Label>("TurnLabel").interface_rect();
    EXPECT_TRUE(text.intersection(part<Control>("DicePoolBackdrop").interface_rect()).is_empty());
}

// The person sits at seat 3 here instead of seat 0, and the match starts with that seat's turn.
// The dice lie ready without a roll, and must be clear of both the text and the tray.
TEST_F(PlayerHUDTest, TheDiceToRollAreVisibleWhereButtonsNeedTheirPlace)
{
    setup->player_types = {GameSetup::AI, GameSetup::AI, GameSetup::AI, GameSetup::HUMAN};
    settings->validate_moves_enabled = true;
    hold({640, 360});
    open({{12, -1, RING, 20}, {13, -1, RING, 30}}, 3);
    hud->pause_button().show(); // leaves no room for the text in the upper bar
    step(60);
    const Rect dice = BoardDice3D::find_active(tree)->resting_rect();
    EXPECT_TRUE(dice.intersection(hud->turn_text_global_rect()).is_empty());
    EXPECT_TRUE(dice.intersection(hud->dice_tray_global_rect()).is_empty());
}

// Crowds the upper bar with the clock and the pause button, once against the computer and once
// online, on phones with and without a notch.
TEST_F(PlayerHUDTest, ShowsTheClockOnEveryPhone)
{
    for (const auto& [size, notch] :
        {Phone{{844, 390}, 47}, {{800, 360}, 30}, {{740, 360}}, {{667, 375}}, {{600, 960}}})
        for (const auto mode : {GameSetup::VS_COMPUTER, GameSetup::ONLINE}) {
            SCOPED_TRACE(fmt::format("{} x {}, {}", size.x, size.y, mode == GameSetup::ONLINE ? "online" : "alone"));
            setup->mode = mode;
            setup->local_seat = mode == GameSetup::ONLINE ? 0 : -1;
            hold(size);
            device.script().safe_area = {{notch, 0}, size - Vec2(2 * notch, 0)};
            metrics->refresh();
            open();
            hud->pause_button().show();
            service<GameEvents>().turn_timer_started.emit(20);
            step(20);
            // The same timer signal is sent in both modes, but only an online match may show a
            // clock.
            EXPECT_EQ(part<Control>("TurnTimerLabel").is_shown(), mode == GameSetup::ONLINE);
            for (const char* name : {"TurnLabel", "TurnPenaltyView", "TurnTimerLabel", "HistoryToggleButton"})
                if (const auto& part = this->part<Control>(name); part.is_shown())
                    EXPECT_LE(part.interface_rect().end().x, size.x - notch + 1) << name;
        }
}

// The waiting win format is what makes the text long. The button must still end before the notch,
// at 812 − 47 = 765.
TEST_F(PlayerHUDTest, ALongTextInTheUpperBarPushesNoButtonAway)
{
    constexpr float WIDTH = 812, NOTCH = 47;
    hold({WIDTH, 375});
    device.script().safe_area = {{NOTCH, 0}, {WIDTH - 2 * NOTCH, 375}};
    metrics->refresh();
    seat(2);
    open({{0, 0, RING, 10}, {1, 0, RING, 20}});
    hud->pause_button().show();
    roll(3, 5);
    ASSERT_EQ(turns().request_win_format_change(int(WinFormat::FULL_RANKING)), RequestAnswer::PENDING);
    step(20);
    EXPECT_LE(part<Button>("HistoryToggleButton").interface_rect().end().x, WIDTH - NOTCH);
}

// Turning a phone from one side to the other keeps the window's size and only moves the notch, so
// the display has to react to the announced safe area alone.
TEST_F(PlayerHUDTest, StaysClearOfTheCameraOfAPhoneThatIsTurnedUpsideDown)
{
    constexpr float NOTCH = 44;
    for (const Vec2 size : {Vec2{844, 390}, {568, 320}}) {
        hold(size);
        // The camera is on the left first: at 844 wide, 44 to 844 is free. After the turn it is on
        // the right, and 0 to 800 is free.
        device.script().safe_area = {{NOTCH, 0}, size - Vec2(NOTCH, 0)};
        device.announce();
        open({{0, -1, RING, 20}, {1, -1, RING, 30}});
        roll(2, 3);
        device.script().safe_area = {{0, 0}, size - Vec2(NOTCH, 0)};
        device.announce();
        step(20);
        for (const Rect& place : {hud->dice_tray_global_rect(), hud->turn_text_global_rect()})
            EXPECT_LE(place.end().x, size.x - NOTCH) << size.x;
    }
}

// Goes through the reports of a lost connection from the least to the most urgent, then takes them
// back and expects the first prompt again.
TEST_F(PlayerHUDTest, ShowsWhoLostTheConnection)
{
    setup->mode = GameSetup::ONLINE;
    setup->local_seat = 0;
    open();
    auto& events = service<GameEvents>();
    events.turn_timer_started.emit(9);
    auto& clock = part<TurnTimerView>("TurnTimerLabel");
    const std::string prompt = helper();
    events.net_player_away.emit(2, true);
    EXPECT_TRUE(hud->chip(2).is_away());
    EXPECT_FALSE(hud->chip(0).is_away());
    EXPECT_EQ(helper(), prompt); // the match isn't waiting for that player yet
    // It is seat 0's turn, so this absence holds the match up and replaces the prompt.
    events.net_player_away.emit(0, true);
    EXPECT_EQ(helper(), "Se reconnecte…");
    // Trouble with this device's own line takes precedence over the absence of a player.
    events.net_line_waiting.emit(true);
    EXPECT_EQ(helper(), "Reconnexion…");
    EXPECT_EQ(clock.label().text(), "…");
    // Two seconds pass behind the "…". The clock goes on counting meanwhile, so 9 seconds have
    // become 7 when it is readable again.
    step(60 * 2);
    events.net_line_waiting.emit(false);
    events.net_player_away.emit(0, false);
    EXPECT_EQ(helper(), prompt);
    EXPECT_EQ(clock.label().text(), "7s");
    // A player who has left for good is no longer marked as away.
    events.player_left.emit(2, "disconnected");
    EXPECT_FALSE(hud->chip(2).is_away());
}

// The board is measured at rest before the first roll and again after the tray has filled, a pawn
// has moved and the buttons to undo and confirm have had reason to appear.
TEST_F(PlayerHUDTest, TemporaryControlsDoNotMoveTheBoard)
{
    settings->validate_moves_enabled = true;
    for (const int people : {1, 4})
        for (const Vec2 window : {Vec2{360, 640}, {390, 844}, {844, 390}, {768, 1024}, {1280, 720}}) {
            SCOPED_TRACE(fmt::format("{} people, {} x {}", people, window.x, window.y));
            if (people > 1)
                seat(people);
            hold(window);
            open({{0, -1, RING, 20}, {1, -1, RING, 30}});
            step(60);
            const Rect board = match->camera().board_rect_at_rest();
            roll(6, 6);
            roll(6, 6);
            // Two double sixes and this roll put six dice in the pool, which is why a die with
            // index 4 can be played below.
            roll(1, 2);
            ASSERT_TRUE(turns().set_active_pawn(0));
            turns().apply_die_to_active_pawn(dice()[4]->pool_id());
            show();
            step(60);
            EXPECT_EQ(match->camera().board_rect_at_rest(), board);
        }
}

// Turns the device back while the board may still be on its way. The number of frames in between
// runs from 0 to 19, so the way back starts at many different moments, and the board must end up
// where it was each time.
TEST_F(PlayerHUDTest, TheBoardHasItsSizeAfterEachRotation)
{
    hold({768, 1024});
    open();
    step(60);
    const Rect board = match->camera().board_rect_at_rest();
    const auto turn = [&](Vec2 window, int frames) {
        service<WorldView>().set_size(window);
        turn_to(window);
        step(frames);
    };
    for (int frames = 0; frames < 20; frames++) {
        turn({1024, 768}, frames);
        // Sixty frames let the board come to rest before it is measured.
        turn({768, 1024}, 60);
        const Rect now = match->camera().board_rect_at_rest();
        EXPECT_LT(glm::distance(now.position, board.position), 0.01f) << "after " << frames << " frames";
        EXPECT_LT(glm::distance(now.size, board.size), 0.01f) << "after " << frames << " frames";
    }
}

// Covers two reasons: a pawn that can't be chosen, and a roll that allows no move at all.
TEST_F(PlayerHUDTest, ExplainsWhyAMoveIsImpossible)
{
    open({{0, -1, RING, 20}, {1, -1, RING, 30}});
    const auto& note = part<TurnNote>("TurnNote");
    roll(3, 5);
    // Only pawns 0 and 1 were put on the ring. Pawn 2 is still in the house, and neither 3 nor 5
    // brings it out.
    EXPECT_FALSE(turns().set_active_pawn(2));
    EXPECT_TRUE(note.is_visible());
    EXPECT_EQ(note.text(), "Il faut un 6 pour sortir un pion de la Maison.");
    // Six seconds, after which the note must have gone by itself.
    step(60 * 6);
    EXPECT_FALSE(note.is_visible());

    // A roll without a possible move is explained once the dice can be read.
    open();
    match->dice().set_forced_pair(1, 2);
    turns().request_roll();
    EXPECT_FALSE(part<TurnNote>("TurnNote").is_visible());
    show();
    EXPECT_EQ(part<TurnNote>("TurnNote").text(), "Bleu : il faut un 6");
}

// No pawn is chosen here. The game makes the only possible move itself, and the note has to say
// why a pawn moved.
TEST_F(PlayerHUDTest, ExplainsAutomaticMoves)
{
    open({{0, -1, RING, 20}});
    roll(1, 2);
    EXPECT_EQ(part<TurnNote>("TurnNote").text(), "Bleu n'a qu'un coup possible : il est joué.");
}

// From field 53 of the home lane the 1 can be played, but the 5 can't. The note must say so
// whether or not moves have to be confirmed.
TEST_F(PlayerHUDTest, AnnouncesUnusedDiceOnce)
{
    for (const bool confirms : {false, true}) {
        settings->validate_moves_enabled = confirms;
        open({{0, -1, HOME_LANE, 53}});
        roll(1, 5);
        EXPECT_EQ(part<TurnNote>("TurnNote").text(), "Bleu ne peut pas jouer le 5 qui reste.");
    }
    // The last pass of the loop had confirming switched on, so the turn is still open here. Once
    // the note has expired, confirming must not bring it back.
    step(60 * 6);
    EXPECT_FALSE(part<TurnNote>("TurnNote").is_visible());
    tap(part<Button>("ValidateButton").center());
    step(2);
    EXPECT_NE(turns().active_player(), 0);
    EXPECT_FALSE(part<TurnNote>("TurnNote").is_visible());
}

// An open history must not catch the tap meant for the undo button. One of two dice has been
// played, so a pool of two proves that the tap arrived.
TEST_F(PlayerHUDTest, MovesCanBeUndoneWhileTheHistoryIsOpen)
{
    settings->validate_moves_enabled = true;
    for (const Vec2 window : SCREENS) {
        hold(window);
        open({{0, -1, RING, 20}, {1, -1, RING, 30}});
        part<Control>("HistoryPanel").show();
        roll(3, 5);
        turns().set_active_pawn(0);
        turns().apply_die_to_active_pawn(dice()[0]->pool_id());
        show();
        tap(part<Button>("UndoButton").center());
        show();
        EXPECT_EQ(turns().dice_pool().size(), 2) << window.x << " x " << window.y;
    }
}

// Follows both buttons through a turn: undo appears with the first move, and confirming is only
// offered once everything is played.
TEST_F(PlayerHUDTest, MovesCanBeUndoneAndConfirmed)
{
    settings->validate_moves_enabled = true;
    open({{0, -1, RING, 20}, {1, -1, RING, 30}});
    auto& undo = part<Button>("UndoButton");
    auto& validate = part<Button>("ValidateButton");
    roll(3, 5);
    EXPECT_FALSE(undo.is_shown());
    ASSERT_TRUE(turns().set_active_pawn(0));
    turns().apply_die_to_active_pawn(dice()[0]->pool_id());
    step();
    EXPECT_TRUE(undo.is_shown());
    EXPECT_TRUE(undo.is_disabled()); // the pawn is still moving
    show();
    // One die is left, so the turn can't be confirmed yet.
    EXPECT_FALSE(validate.is_shown());
    tap(undo.center());
    show();
    EXPECT_FALSE(undo.is_shown());
    EXPECT_EQ(turns().dice_pool().size(), 2);

    Vec2 place{0};
    for (int i = 0; i < 2; i++) {
        // The second pass takes dice()[1], which relies on a played die keeping its button in the
        // row. With one value left, the helper asks for the target field instead of a value.
        turns().set_active_pawn(0);
        EXPECT_EQ(helper(), i == 0 ? "Choisis la valeur à appliquer" : "Touche sa case d'arrivée");
        turns().apply_die_to_active_pawn(dice()[std::size_t(i)]->pool_id());
        show();
        if (i == 0)
            place = undo.center();
    }
    EXPECT_EQ(undo.center(), place) << "the other button must not appear where this one was";
    EXPECT_EQ(helper(), "Tout est joué : valide ton tour");
    tap(validate.center());
    show();
    EXPECT_NE(turns().active_player(), 0);
    EXPECT_FALSE(undo.is_shown());
}

// The people share the device, so after confirming, the next tap already belongs to seat 1. A
// second tap at once must be ignored, although that player may roll.
TEST_F(PlayerHUDTest, ConfirmingATurnWithADoubleTapDoesNotRollForTheNextPlayer)
{
    settings->validate_moves_enabled = true;
    seat(4);
    open();
    roll(1, 2);
    const Vec2 place = part<Control>("SeatValidationBar").find<Button>("ValidateButton")->center();
    tap(place);
    ASSERT_EQ(turns().active_player(), 1);
    tap(place);
    EXPECT_TRUE(turns().can_local_player_roll());
    // Once the grace period is over, the same tap at the same place does roll.
    tree.run_for(BoardRollTrigger::GRACE);
    tap(place);
    EXPECT_FALSE(turns().can_local_player_roll());
}

// The third double six ends the turn, but with confirming switched on the player still has to pass
// it on.
TEST_F(PlayerHUDTest, ExplainsATurnLostByTooManySixes)
{
    settings->validate_moves_enabled = true;
    open({{0, -1, RING, 20}, {1, -1, RING, 30}});
    for (int i = 0; i < 3; i++)
        roll(6, 6);
    EXPECT_EQ(helper(), "Aucun coup possible : valide pour passer");
}

// Counts the frames until it is the person's turn again, in three rounds: without taps, with two,
// and without again. The order matters, since earlier taps also shorten the last round. If the
// first took 600 frames, the second must stay below 300 and the third below 400.
TEST_F(PlayerHUDTest, ATapSpeedsComputerPlayersUp)
{
    open();
    const auto wait_for_turn = [this](int taps) {
        roll(1, 2);
        int frames = 0;
        for (; turns().active_player() != 0 || turns().is_presenting(); frames++) {
            if (frames < taps)
                tap({195, 650});
            // The computer players roll by themselves, so the dice are forced before every frame.
            // With 1 and 2 nobody gets a pawn out, and the rounds stay comparable.
            match->dice().set_forced_pair(1, 2);
            step();
        }
        EXPECT_EQ(tree.time_scale, 1);
        return frames;
    };
    int hints = 0;
    part<TurnHaste>("TurnHaste").player_waits.connect(hud, [&] { hints++; });
    const int usual = wait_for_turn(0);
    EXPECT_EQ(hints, 1);
    EXPECT_LT(wait_for_turn(2), usual / 2);
    EXPECT_LT(wait_for_turn(0), usual * 2 / 3) << "the computer players know that the player is in a hurry";
    // The hint is given once, not in each round of waiting.
    EXPECT_EQ(hints, 1);
}

// Both taps fall while a computer player is thinking and the board shows nothing, which the
// assertions make sure of. The second one may raise the pace or keep it.
TEST_F(PlayerHUDTest, NeverSlowsComputerPlayersDownAtAnotherTap)
{
    open();
    roll(1, 2);
    ASSERT_NE(turns().active_player(), 0);
    tap({195, 650});
    const double pace = tree.time_scale;
    EXPECT_GT(pace, 1);
    ASSERT_FALSE(turns().is_presenting());
    tap({195, 650});
    ASSERT_FALSE(turns().is_presenting());
    EXPECT_GE(tree.time_scale, pace);
}

// A person who taps to hurry the others often taps on after their turn has come back, and must not
// roll by accident.
TEST_F(PlayerHUDTest, TapsThatSpeedUpAnimationsDoNotRoll)
{
    open();
    roll(1, 2);
    while (turns().active_player() != 0 || turns().is_presenting()) {
        match->dice().set_forced_pair(1, 2);
        tap({195, 650});
        step(10);
    }
    // These taps follow at the same rhythm of ten frames, so they still count as part of the
    // series.
    for (int i = 0; i < 4; i++) {
        tap({195, 650});
        step(10);
    }
    EXPECT_EQ(turns().state(), TurnState::WAITING_FOR_ROLL);
    // After a pause of forty more frames, a tap is meant as a roll again.
    step(40);
    tap({195, 650});
    EXPECT_TRUE(turns().is_presenting());
}

// The server is ahead of the board ------------------------------------------------------------------------------------

namespace {

// An online match seen from seat 0. The server's messages are applied directly, so a test can let
// them arrive sooner than the board can show them.
struct OnlineTurn : HudTable {
    OnlineTurn()
    {
        setup->mode = GameSetup::ONLINE;
        setup->local_seat = 0;
    }
    // Takes the method as a pointer to member, so rolls and moves share one way in from JSON text.
    void tell(auto apply, const char* payload) { (turns().*apply)(Json::parse(payload)); }
};

}

// The move, the change of turn and the roll of seat 2 arrive while the board still shows the move.
// The note about that roll would give its result away if it came before the dice are readable.
TEST_F(OnlineTurn, ExplainsARollOnceItsDiceHaveLanded)
{
    setup->player_count = 2;
    open({{0, -1, RING, 20}});
    tell(&TurnManager::apply_server_roll,
        R"({"a":5,"b":3,"nextState":"WAITING_FOR_SELECTION","dicePool":[{"id":0,"value":5}]})");
    show();
    tell(&TurnManager::apply_server_move, R"({"pawnId":0,"dieIds":[0],"dieValues":[5],"nextState":"TURN_ENDED"})");
    step(10);
    turns().apply_server_turn_changed(0, 2, 20, 0);
    tell(&TurnManager::apply_server_roll, R"({"a":1,"b":2,"nextState":"TURN_ENDED","dicePool":[]})");
    bool are_readable = false;
    service<GameEvents>().dice_revealed.connect(hud, [&] { are_readable = true; });
    const auto& note = part<TurnNote>("TurnNote");
    for (int frame = 0; frame < 3000 && turns().is_presenting(); frame++) {
        // Compares two truths in each frame, so the note may come neither before the dice are
        // revealed nor after.
        EXPECT_EQ(note.is_visible() && note.text().starts_with("Rouge : "), are_readable) << note.text();
        step();
    }
    // Makes sure that the dice were revealed at all, and the loop didn't just run out.
    EXPECT_TRUE(are_readable);
}

// When seat 1 leaves, the board has something to show although it is already seat 0's turn. The
// order to roll has to wait until that is over.
TEST_F(OnlineTurn, MentionsNoRollWhilePawnsAreMoving)
{
    setup->player_count = 4;
    open();
    turns().apply_server_turn_changed(0, 1, 20, 0);
    tell(&TurnManager::apply_server_roll,
        R"({"a":6,"b":3,"nextState":"WAITING_FOR_SELECTION","dicePool":[{"id":0,"value":6}]})");
    tell(&TurnManager::apply_server_move, R"({"pawnId":4,"dieIds":[0],"dieValues":[6],"nextState":"TURN_ENDED"})");
    turns().apply_server_turn_changed(1, 0, 20, 0);
    show();
    turns().apply_server_player_left(1);
    ASSERT_TRUE(turns().is_presenting());
    EXPECT_EQ(helper(), "");
    show();
    EXPECT_EQ(helper(), "Lance les dés");
}
