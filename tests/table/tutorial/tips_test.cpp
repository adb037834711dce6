/*
 * Plays pieces of a match on a simulated table and checks which tutorial tips come up, where they
 * lie and when they have to wait. Rolls, taps and game events go in; the tip manager shows its
 * tips one after another, and the fixture records the id of each as it appears. Reading that
 * record also empties it, so the tests often read it once to drop what opening or rolling has
 * caused, then act, then compare. A tip that can't be shown yet stays queued, so the current one
 * often has to be confirmed before the next can appear.
 */
#include "game/interface/navigation/nav_stack.h"
#include "game/table/board/dice/board_dice_3d.h"
#include "game/table/hud/turn/turn_note.h"
#include "game/table/tutorial/tutorial_progress_tracker.h"
#include "tests/table/tutorial/lesson.h"

using Messages = std::vector<std::string>;

// The tip is shown four times and closed differently each time: its time runs out, a tap lands
// elsewhere, the card is confirmed with the box cleared, and the card is confirmed with the box
// ticked. The handler adds " !" if the tip is closed for good, which happens in the last case
// alone.
TEST_F(Lesson, ATipIsAShortTitleThatOpensACard)
{
    Messages closed;
    popup->closed.connect(
        popup, [&](const std::string& id, bool for_good) { closed.push_back(id + (for_good ? " !" : "")); });
    const auto show = [&] {
        tips->show_concept("capture_tip");
        step(30);
        EXPECT_TRUE(popup->is_toast_showing());
    };
    show();
    tree.run_for(TutorialPopup::TOAST_DURATION);
    show();
    tap({200, 500});
    EXPECT_FALSE(popup->is_visible()) << "a tap elsewhere closes the tip";
    show();
    tap(popup->find<Control>("Toast")->center());
    EXPECT_FALSE(popup->is_toast_showing());
    tree.run_for(60);
    EXPECT_TRUE(popup->is_visible()) << "the card stays open until it is closed";
    // The box is already ticked when the card opens, so this press clears it and the tip may come
    // back. The fourth showing leaves the box as it is, which retires the tip.
    popup->find<Button>("DontShowCheck")->press();
    popup->find<Button>("ConfirmButton")->press();
    show();
    popup->expand();
    popup->find<Button>("ConfirmButton")->press();
    EXPECT_EQ(closed, (Messages{"capture_tip", "capture_tip", "capture_tip", "capture_tip !"}));

    take_messages();
    tips->show_concept("capture_tip");
    EXPECT_EQ(take_messages(), Messages()) << "a tip that was read is not shown again";
    EXPECT_TRUE(stored("concepts", "capture_tip"));
    EXPECT_FALSE(stored("concepts", "home_lane_tip"));
    // The reset works within the running match and also removes the stored mark, as the last check
    // shows.
    service<SettingsOffers>().reset_tutorial_tips();
    tips->show_concept("capture_tip");
    EXPECT_EQ(take_messages(), Messages{"capture_tip"});
    EXPECT_FALSE(stored("concepts", "capture_tip"));
}

TEST_F(Lesson, TheCardFitsEveryScreen)
{
    for (const Vec2 window : {Vec2(390, 844), Vec2(844, 390), Vec2(1280, 720), Vec2(300, 600), Vec2(640, 340)}) {
        hold(window);
        for (const Concept& tip : Concept::all()) {
            tips->show_concept(tip.id);
            popup->expand();
            step();
            const Rect card = popup->find<Control>("Card")->rect();
            // The lower right corner is moved in by one unit, so a card that ends exactly at the
            // edge of the viewport still counts as fitting.
            EXPECT_TRUE((Rect{{}, metrics->viewport_size}).contains(card.end() - 1.f)) << tip.id << window.x;
            // The card is 320 wide unless the margins, 88 in total, leave less. A viewport 300
            // wide gives 212; one of 408 or more gives 320.
            EXPECT_EQ(card.size.x, std::min(320.f, metrics->viewport_size.x - 88));
            const auto* confirm = popup->find<Button>("ConfirmButton");
            EXPECT_GE(confirm->size().x, confirm->natural_width()) << "otherwise, the text is cut off at " << window.x;
            EXPECT_EQ(popup->has_rule_link(), !tip.rule_topic.empty());
            // The next concept would otherwise have to wait behind the card that is still open.
            tips->confirm_current();
        }
    }
}

TEST_F(Lesson, OnlyPeopleGetTipsAboutTheRules)
{
    struct Case {
        const char* name;
        std::vector<Pawn> pawns;
        int a, b, tapped_pawn;
        Messages tips;
    };
    using enum PawnState;
    // In the first two cases, the pawns on the ring can use the 1 and the 2, so the turn goes on
    // and the person can tap pawn 2, which needs a six. In the last case, pawns 4 and 5 of another
    // seat stand together and block pawn 0.
    const Case CASES[] = {
        {"a six is needed", {{0, -1, RING, 3}, {1, -1, RING, 9}}, 1, 2, 2, {"needs_six_exit"}},
        {"a six frees it", {{0, -1, RING, 3}, {1, -1, RING, 9}, {2, -1, CAPTURED, -1, 1}}, 1, 2, 2,
            {"needs_six_escape"}},
        {"a barrier", {{0, -1, RING, 3}, {1, -1, RING, 20}, {2, -1, RING, 30}, {4, -1, RING, 43}, {5, -1, RING, 43}}, 2,
            4, 0, {"barrier_block"}},
    };
    guide->reset_for_tests();
    for (const Case& one : CASES) {
        SCOPED_TRACE(one.name);
        open(one.pawns);
        tips->reset_for_tests();
        take_messages();
        roll(one.a, one.b);
        // Drops what the roll itself has caused, so that the comparison below covers the tap
        // alone.
        take_messages();
        turns().set_active_pawn(one.tapped_pawn);
        EXPECT_EQ(take_messages(), one.tips);
        auto& note = part<TurnNote>("TurnNote");
        EXPECT_FALSE(note.is_visible()) << "only one explanation is shown at a time";
        // With true, the tip is retired. The same tap then brings no tip, and the turn note takes
        // over the explanation.
        tips->confirm_current(true);
        turns().set_active_pawn(one.tapped_pawn);
        EXPECT_EQ(take_messages(), Messages());
        EXPECT_TRUE(note.is_visible());
    }
    auto& events = service<GameEvents>();
    // Seat 1, a computer player, comes first. Its empty list therefore can't be the result of tips
    // that the person's events have already used up.
    for (const int seat : {1, 0}) {
        events.move_validated.emit({.player = seat}, 3, {.capture = true});
        events.barrier_formed.emit(ShownPawn({.player = seat}), 7);
        events.pawn_entered_home.emit(ShownPawn({.player = seat}));
        // The three tips appear one at a time, so each confirmation needs a step to let the next
        // one through. The congratulation doesn't queue: it is recorded while the first tip is
        // still open.
        for (int i = 0; i < 3; i++) {
            tips->confirm_current();
            step();
        }
        EXPECT_EQ(take_messages(),
            seat == 1 ? Messages() : (Messages{"capture_tip", "bravo", "barrier_formed_tip", "home_lane_tip"}));
    }
}

TEST_F(Lesson, ATipExplainsThatASixIsNeeded)
{
    using enum PawnState;
    struct Case {
        const char* name;
        std::vector<Pawn> pawns;
        Messages tips;
        const char* note;
    };
    // The roll is 2 and 3. In the last case, the pawn at 55 needs exactly 1 to reach 56, so a six
    // isn't the only way out; no tip appears and the note just says that there is no move.
    const Case CASES[] = {
        {"all are at home", {{0}}, {"needs_six_exit"}, "Bleu : il faut un 6"},
        {"the others are prisoners or have arrived",
            {{0, -1, CAPTURED, -1, 1}, {1, -1, CAPTURED, -1, 1}, {2, -1, CAPTURED, -1, 1}, {3, -1, FINI, 56}},
            {"needs_six_escape"}, "Bleu : il faut un 6"},
        {"a one would do, too", {{0, -1, HOME_LANE, 55}}, {}, "Bleu : aucun coup possible"},
    };
    seat(2);
    for (const Case& one : CASES) {
        SCOPED_TRACE(one.name);
        open(one.pawns);
        tips->reset_for_tests();
        take_messages();
        roll(2, 3);
        EXPECT_EQ(take_messages(), one.tips);
        EXPECT_EQ(part<TurnNote>("TurnNote").text(), one.note);
    }
    open();
    // The tips aren't reset between the two rounds. The first confirmation closes the welcome of
    // the new match, the second closes the six tip without retiring it, and still the tip isn't
    // repeated.
    for (const Messages& expected : {Messages{"needs_six_exit"}, Messages()}) {
        tips->confirm_current();
        take_messages();
        roll(2, 3);
        EXPECT_EQ(take_messages(), expected) << "only once per match";
    }
}

TEST_F(Lesson, TipsMatchTheRulesOfTheMatch)
{
    // Confirming before the return keeps the queue empty for the next call. It doesn't retire the
    // tip, so the same id can be asked for again with other words.
    const auto says = [this](const char* id, std::string_view words) {
        tips->show_concept(id);
        step();
        const bool is_said = popup->find<Label>("BodyLabel")->text().find(words) != std::string::npos;
        tips->confirm_current();
        return is_said;
    };
    // The rules are set before the table opens. With the classic rules, a captured pawn goes back
    // home and the texts speak of one die; with the others, it becomes a prisoner, there are
    // several dice and a double six breaks a barrier.
    for (const bool is_classic : {false, true}) {
        setup->rules = is_classic ? MatchRules::classic() : MatchRules::tamo();
        open();
        tips->reset_for_tests();
        EXPECT_EQ(says("capture_tip", "ton prisonnier"), !is_classic);
        EXPECT_EQ(says("capture_tip", "retourne à sa Maison"), is_classic);
        EXPECT_EQ(says("barrier_block", "un double 6 brise"), !is_classic);
        EXPECT_EQ(says("barrier_formed_tip", "un double 6 la brise"), !is_classic);
        EXPECT_EQ(says("barrier_block", "un autre dé"), !is_classic);
        EXPECT_EQ(says("needs_six_exit", "lancer les dés"), !is_classic);
        EXPECT_EQ(says("guided_v1_welcome", "Lance le dé "), is_classic);
    }
}

TEST_F(Lesson, TipsDoNotCoverPlayersOrDice)
{
    for (const int active_seat : {-1, 0, 1, 2}) // -1: there is only one person
        for (const Vec2 window :
            {Vec2(390, 844), Vec2(844, 390), Vec2(1280, 720), Vec2(360, 640), Vec2(640, 320), Vec2(768, 1024)}) {
            SCOPED_TRACE(fmt::format("{} x {}, seat {}", window.x, window.y, active_seat));
            hold(window);
            if (active_seat >= 0)
                seat(4);
            open({{0}}, std::max(active_seat, 0));
            hud->pause_button().show();
            // The 6 lets a pawn leave home, so the turn stays with this seat while the toast is
            // measured.
            if (active_seat >= 0)
                roll(6, 2);
            tips->reset_for_tests();
            tips->show_concept("guided_v1_welcome");
            step(30);
            const Rect toast = popup->find<Control>("Toast")->interface_rect();
            EXPECT_FALSE(toast.is_empty());
            const bool is_above = toast.center().y < metrics->viewport_size.y / 2;
            // The rest of the table learns how far down a tip reaches. A toast in the upper half
            // reports its bottom edge, one in the lower half reports 0.
            EXPECT_EQ(service<MatchTips>().lower_edge(), is_above ? toast.end().y : 0);
            for (int seat = 0; seat < 4; seat++)
                EXPECT_TRUE(toast.intersection(hud->chip_global_rect(seat)).is_empty()) << seat;
            EXPECT_TRUE(toast.intersection(hud->dice_tray_global_rect()).is_empty());
            EXPECT_TRUE(toast.intersection(hud->pause_button().interface_rect()).is_empty());
            EXPECT_GE(toast.position.y, 0);
            // The board is shrunk by 20 on each side, so a toast that merely overlaps its margin
            // doesn't count as lying on it.
            const bool is_on_board = !toast.intersection(match->camera().board_rect_at_rest().grown(-20)).is_empty();
            if (window.x > window.y && is_on_board && active_seat > 0)
                EXPECT_FALSE(is_above) << "the player's pawns are in the upper half";
        }
}

TEST_F(Lesson, TipsDoNotCoverTheDiceToRoll)
{
    for (const Vec2 window : {Vec2(390, 844), Vec2(800, 1100)})
        for (int active_seat = 0; active_seat < 4; active_seat++) {
            SCOPED_TRACE(fmt::format("{} x {}, seat {}", window.x, window.y, active_seat));
            hold(window);
            seat(4);
            open({{0}}, active_seat);
            tips->reset_for_tests();
            tips->show_concept("needs_six_exit");
            step(30);
            // The test is about a die that still waits to be rolled. If the seat couldn't roll,
            // there would be nothing to keep clear.
            ASSERT_TRUE(turns().can_local_player_roll());
            const Rect toast = popup->find<Control>("Toast")->interface_rect();
            EXPECT_FALSE(toast.is_empty());
            EXPECT_TRUE(toast.intersection(BoardDice3D::find_active(tree)->resting_rect()).is_empty());
        }
}

TEST_F(Lesson, ATapOnATitleThatJustDisappearedDoesNotRoll)
{
    open();
    step(30);
    const Vec2 place = popup->find<Control>("Toast")->center();
    // The welcome closes by itself when its time is up. The loop ends with the first frame without
    // it, so the tap below comes as early as possible.
    while (popup->is_visible())
        step();
    tap(place);
    EXPECT_EQ(turns().state(), TurnState::WAITING_FOR_ROLL);
    // Once the grace period is over, the very same tap rolls. The forced 6 gives a pawn at home a
    // move, so the state becomes a selection instead of the turn passing on.
    tree.run_for(TutorialPopup::GRACE);
    match->dice().set_forced_pair(6, 3);
    tap(place);
    EXPECT_EQ(turns().state(), TurnState::WAITING_FOR_SELECTION);
}

TEST_F(Lesson, TipsWaitWhileASheetIsOpen)
{
    open();
    tips->confirm_current();
    take_messages();
    // Any control in this group holds tips back while it is visible, so a bare one is enough to
    // play the part of a sheet.
    auto& sheet = match->interface_layer().add<Control>();
    sheet.join_group(NavStack::SHEET_GROUP);
    tips->show_concept("capture_tip");
    tree.run_for(5);
    EXPECT_EQ(take_messages(), Messages());
    sheet.hide();
    tree.run_for(1);
    EXPECT_EQ(take_messages(), Messages{"capture_tip"});

    popup->rule_requested.connect(popup, [&sheet] { sheet.show(); });
    // The capture tip is still open, so this one queues. Pressing the rule link opens the sheet
    // through the handler above, and the queue has to stay closed until the sheet is hidden.
    tips->show_concept("barrier_formed_tip");
    popup->press_rule();
    tree.run_for(5);
    EXPECT_EQ(take_messages(), Messages()) << "the next tip waits until the rule has been read";
    sheet.hide();
    tree.run_for(1);
    EXPECT_EQ(take_messages(), Messages{"barrier_formed_tip"});
}

TEST_F(Lesson, ATipMakesRoomForAQuestion)
{
    open();
    const auto& events = service<GameEvents>();
    // A question can end in two ways: with its own answer, or with the end of the turn. If the
    // second were ignored, tips would stay blocked after a lost connection.
    const std::function<void()> ends[] = {
        [&] { events.freestyle_portal_resolved.emit(0); },
        [&] { events.turn_ended.emit(0, 1); }, // the server has answered while the connection was lost
    };
    for (const auto& end : ends) {
        tips->confirm_current();
        tips->show_concept("capture_tip");
        tree.run_for(1);
        ASSERT_TRUE(popup->is_toast_showing());
        events.freestyle_portal_requested.emit(0, 0, 4, 12);
        // Drops the id of the first showing. The id found at the end then proves that the
        // interrupted tip was shown a second time.
        take_messages();
        tree.run_for(5);
        EXPECT_FALSE(popup->is_toast_showing());
        end();
        tree.run_for(1);
        EXPECT_EQ(take_messages(), Messages{"capture_tip"});
    }
}

TEST_F(Lesson, LeavingDuringARollCancelsItsTips)
{
    open();
    tips->confirm_current();
    take_messages();
    match->dice().set_forced_pair(2, 3);
    turns().request_roll();
    // The manager already counts the tip as current, although its message hasn't been sent because
    // the dice are still rolling. Leaving the scene at this moment must drop it, and it must not
    // turn up in the next match either.
    EXPECT_TRUE(tips->is_showing("needs_six_exit"));
    tree.change_scene("scenes/ui/main_menu");
    tree.run_for(5);
    EXPECT_EQ(take_messages(), Messages());
    open();
    EXPECT_EQ(take_messages(), Messages{"guided_v1_welcome"});
    // The welcome is still open, so this tip queues and it is the welcome that expands. Leaving
    // has to close the card and empty the queue.
    tips->show_concept("capture_tip");
    popup->expand();
    tree.change_scene("scenes/ui/main_menu");
    tree.run_for(5);
    EXPECT_FALSE(popup->is_visible());
    EXPECT_EQ(take_messages(), Messages());
}

TEST_F(Lesson, ARingAroundTheDiceAsksForTheFirstRoll)
{
    ConfigFile file(TUTORIAL_FILE);
    // This entry has nothing to do with rolling. It is checked again further down, because storing
    // the learned roll must keep the other sections of the file.
    file.set("firsts", "first_win", true);
    ASSERT_TRUE(file.save());
    const auto shows = [this] { return hud->find("RollAffordance")->is_shown(); };
    open({{0, -1, PawnState::RING, 3}}, 1);
    EXPECT_FALSE(shows()) << "the computer rolls the dice";
    tree.run_for(3);
    open();
    EXPECT_TRUE(shows());
    // The ring has to go as soon as the computer takes the seat, and the roll it then makes must
    // not count as the person's first.
    turns().hand_seat_to_ai(0, AiDifficulty::RANDOM);
    EXPECT_FALSE(shows());
    tree.run_for(3);
    EXPECT_FALSE(stored("roll", "learned")) << "the computer has rolled the dice";
    open();
    EXPECT_TRUE(shows());
    match->dice().set_forced_pair(1, 2);
    turns().request_roll();
    EXPECT_FALSE(shows());
    EXPECT_TRUE(stored("roll", "learned"));
    EXPECT_TRUE(stored("firsts", "first_win"));
    open();
    EXPECT_FALSE(shows());
}

TEST_F(Lesson, AchievementsAreAnnouncedOnceConfirmed)
{
    auto& progress = service<TutorialProgressTracker>();
    int barriers = 0;
    progress.barrier_formed.connect(&progress, [&] { barriers++; });
    // With this setting, moves remain open to undo until the turn is validated, which is what the
    // counts below depend on.
    settings->validate_moves_enabled = true;
    guide->reset_for_tests();
    service<GameSetup>().mode = GameSetup::VS_COMPUTER;
    tips->reset_for_tests();
    ConfigFile file(TUTORIAL_FILE);
    file.set("guided", "v1_completed", true);
    ASSERT_TRUE(file.save());
    // The guide was reset before the file was written, so it has to read the file again to know
    // that the guided part is done.
    guide->debug_reload_from_disk_for_tests();
    open({{0, -1, PawnState::RING, 3}, {1, -1, PawnState::RING, 5}, {2, -1, PawnState::RING, 20}});
    const auto play = [this] {
        turns().set_active_pawn(0);
        turns().tap_die(turns().dice_pool()[0].id);
        show();
    };
    roll(2, 3);
    // The 2 takes pawn 0 from 3 to 5, where pawn 1 stands. That makes a barrier, but one that can
    // still be undone, so nothing is announced.
    play();
    EXPECT_EQ(barriers, 0);
    turns().undo_last_move();
    show();
    play();
    // Pawn 2 uses up what is left of the roll. Moving pawn 0 on would break up the pair.
    while (!turns().can_validate()) {
        turns().set_active_pawn(2);
        turns().tap_die(turns().dice_pool()[0].id);
        show();
    }
    EXPECT_EQ(barriers, 0);
    turns().validate_turn();
    // The barrier was built twice and undone once, yet it is announced a single time.
    EXPECT_EQ(barriers, 1);
}

TEST_F(Lesson, TipsAppearWhileTheHistoryIsOpen)
{
    using enum PawnState;
    hold({1280, 720});
    open({{0, -1, RING, 3}, {1, -1, RING, 9}});
    tips->reset_for_tests();
    part<Button>("HistoryToggleButton").press();
    roll(1, 2);
    // Pawn 2 is at home and the roll has no six, so the tap brings up a tip. Unlike a sheet, the
    // open history must not hold it back.
    turns().set_active_pawn(2);
    step(60);
    EXPECT_TRUE(popup->is_toast_showing());
}

TEST_F(Lesson, ATapOutsideATipDoesNotSpeedUpTheMatch)
{
    open();
    // All pawns are at home and there is no six, so the turn passes to a computer player. The
    // reset that follows clears the tip about the six out of the way.
    roll(1, 2);
    tips->reset_for_tests();
    tips->show_concept("capture_tip");
    for (int frame = 0; frame < 300 && !popup->is_toast_showing(); frame++)
        step();
    ASSERT_TRUE(popup->is_toast_showing());
    ASSERT_NE(turns().active_player(), 0);
    // The first tap is used up by closing the tip. The same tap speeds up the match once no tip is
    // open.
    tap({195, 650});
    EXPECT_FALSE(popup->is_toast_showing());
    EXPECT_EQ(tree.time_scale, 1);
    tap({195, 650});
    EXPECT_GT(tree.time_scale, 1);
}
