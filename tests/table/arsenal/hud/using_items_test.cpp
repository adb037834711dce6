/*
 * Plays matches with items by touch and checks both what the interface shows and what the rules
 * did. Most tests begin a match, force a roll where they need one, then tap or drag and compare
 * the bag, the hint, the targeting mode and the turn state. Later tests make the match ask a
 * question, such as a full bag or a portal, and answer it. Others measure rectangles on several
 * window sizes, or turn events into lines of the feed. Window, seats and settings are chosen
 * before `begin` where the layout of a new match is tested.
 */
#include "game/interface/navigation/nav_stack.h"
#include "game/table/arsenal/hud/item_words.h"
#include "tests/table/arsenal/hud/table.h"

using enum ItemId;
using enum PawnState;

/// The player's own pawn stands where opponents can land with one die.
static const std::vector<Pawn> ON_THE_WAY{{0, -1, RING, 20}, {4, -1, RING, 11}, {8, -1, RING, 44}};

TEST_F(BagTable, ATapExplainsAnItemAndADragUsesIt)
{
    begin(ON_THE_WAY, {MINE, GLACE});
    const Vec2 place = card(0).center();
    // A movement of 7 still counts as a tap: the sheet opens and the mine stays in its slot.
    drag(place, place + Vec2(0, -7));
    EXPECT_TRUE(items->sheet().is_open());
    EXPECT_EQ(item(0), MINE);

    // `finger_for` adds the lift, so the finger ends away from cell 30 while the mine lands on it.
    // The open sheet must close as well.
    drag(place, finger_for(30));
    EXPECT_FALSE(items->sheet().is_open());
    EXPECT_EQ(item(0), NONE);
    ASSERT_TRUE(session().objects.mine_of(0, 30)) << "the target is above the finger";

    // Only one item can be used in a turn, but the mine can still be moved.
    drag(card(1).center(), finger_for(31));
    EXPECT_EQ(item(1), GLACE);
    EXPECT_EQ(items->hint().text(), reason_text("item_already_used"));
    // The drag starts on the mine itself, without the lift, but ends with it, because only a
    // dragged object is shown away from the finger.
    drag(cell(30), finger_for(31));
    EXPECT_TRUE(session().objects.mine_of(0, 31));
    // Moving the mine also works without dragging: one tap picks it up, a second one chooses cell
    // 33, and only the confirm button moves it.
    tap(cell(31));
    ASSERT_EQ(items->targeting().mode(), ItemTargeting::TAP);
    tap(cell(33));
    press_button(items->hint(), "TapConfirm");
    EXPECT_TRUE(session().objects.mine_of(0, 33));
    // This time the move is cancelled. While the hint has a cancel button it belongs to the sheet
    // group, and it must leave that group once the question is gone.
    tap(cell(33));
    EXPECT_TRUE(items->hint().is_in_group(NavStack::SHEET_GROUP));
    press_button(items->hint(), "CancelButton");
    EXPECT_EQ(items->hint().text(), "Annulé · ta mine reste où elle est");
    EXPECT_FALSE(items->hint().is_in_group(NavStack::SHEET_GROUP)) << "the back button must not cancel a second time";
}

TEST_F(BagTable, ATouchOutsideTheSheetOnlyClosesIt)
{
    begin(ON_THE_WAY, {MINE});
    tap(card(0).center());
    ASSERT_TRUE(items->sheet().is_open());
    const Vec2 board = match->camera().board_rect_at_rest().center();
    // The same point is tapped twice. The first tap is used up by closing the sheet, so the turn
    // still waits for its roll; the second one reaches the board and rolls.
    tap(board);
    EXPECT_FALSE(items->sheet().is_open());
    EXPECT_EQ(turns().state(), TurnState::WAITING_FOR_ROLL);
    tap(board);
    EXPECT_NE(turns().state(), TurnState::WAITING_FOR_ROLL);
}

TEST_F(BagTable, AnItemForAfterTheRollAsksThePlayerToRoll)
{
    begin(ON_THE_WAY, {REVERSER});
    // The item is dropped on the board before any roll. It must stay in the bag, and the hint says
    // what to do first.
    drag(card(0).center(), match->camera().board_rect_at_rest().center());
    EXPECT_EQ(items->hint().text(), "Lance d'abord les dés.");
    EXPECT_EQ(item(0), REVERSER);
}

TEST_F(BagTable, EverySheetFitsSmallScreens)
{
    hold({640, 360});
    begin(ON_THE_WAY);
    // The whole catalogue is tried, as the length of the texts decides how high a sheet gets. Its
    // lower edge may not pass 360, the height of the window.
    for (const ItemDefinition& item : ItemCatalog::shared().all()) {
        give({item.id});
        items->open_sheet(0, 0);
        step(2);
        ASSERT_TRUE(items->sheet().is_open()) << name_of(item.id);
        EXPECT_LE(items->sheet().interface_rect().end().y, 360) << name_of(item.id);
    }
}

TEST_F(BagTable, HintsCoverNoTargetAndKeepTheirWidth)
{
    // Two narrow and two wide windows are tried, each with a new match, as the places of the bag,
    // the hint and the board depend on the shape.
    for (const Vec2 window : {Vec2{360, 640}, {390, 844}, {640, 360}, {844, 390}}) {
        hold(window);
        begin(ON_THE_WAY, {MINE, SHIELD});
        step(20); // the board moves out of the way of the dice and the bag
        items->targeting().begin_targeting(0, ItemTargeting::TAP);
        step(2);
        // The centre of each cell where the mine may go has to stay clear of the hint, otherwise a
        // tap there would hit the hint instead.
        for (const int target : turns().freestyle_targets(0))
            EXPECT_FALSE(items->hint().interface_rect().contains(cell(target))) << window.x << " wide, cell " << target;
        items->targeting().begin_targeting(1, ItemTargeting::TAP);
        step(2);
        // Touching the first target of the shield changes what the hint shows. Its first label
        // must still be at least 100 wide, so that the text isn't squeezed into a narrow column.
        items->targeting().touch(items->overlay().target_center(0));
        step(2);
        EXPECT_GE(items->hint().all<Label>()[0]->size().x, 100) << window.x << " wide";
    }
}

TEST_F(BagTable, AMineUnderThePlayersOwnPawnDoesNotHinderIt)
{
    begin({{0, -1, RING, 20}, {1, -1, RING, 5}}, {MINE});
    // The mine is placed through the rules, on the cell that pawn 0 reaches with the 3: 20 + 3 =
    // 23. Pawn and mine then share a cell, and a tap there could mean either.
    ASSERT_TRUE(turns().freestyle_activate(0, 23).ok);
    roll(3, 5);
    turns().play_pawn_to_landing(0, RING, 23);
    show();
    tap(cell(23));
    // The tap must select the pawn, which still has the 5 to play, and must not start moving the
    // mine.
    EXPECT_EQ(items->targeting().mode(), ItemTargeting::NONE);
    EXPECT_EQ(turns().get_active_pawn_id(), 0);
}

TEST_F(BagTable, OtherPlayersItemsDoNotHinderPawnsOnTheFarthestRow)
{
    hold({852, 393});
    // The safe area runs from 59 to 793 in a window 852 wide, which leaves 59 free on both sides,
    // and 21 below.
    device.script().safe_area = {{59, 0}, {734, 372}};
    metrics->refresh();
    // Only cells in the row with y = 0 are tried, where a pawn comes closest to what lies along
    // the upper edge.
    for (int ring = 0; ring < BoardConfig::RING_SIZE; ring++) {
        if (LudoBoardLayout::ring_cell(ring).y > 0)
            continue;
        begin({{0, -1, RING, ring}, {1, -1, RING, 5}});
        hud->pause_button().show(); // moves the plates to the right, as in the game
        // All bags of the other seats are filled, so that their small cards take up as much room
        // as they can.
        for (int seat = 1; seat < 4; seat++)
            for (int slot = 0; slot < session().inventory.slot_count(); slot++)
                session().inventory.replace(seat, slot, MINE);
        roll(3, 5);
        // The tap lands 10 above the centre of the cell, at the head of the pawn, where a
        // neighbouring plate would catch it first.
        const Vec2 head{0, -10};
        tap(cell(ring) + head);
        EXPECT_EQ(turns().get_active_pawn_id(), 0) << ring;
        EXPECT_FALSE(items->sheet().is_open()) << ring;
    }
}

TEST_F(BagTable, AnItemDroppedOutsideItsTargetsIsKept)
{
    // Motion is switched on here, because the flight back into the bag is itself checked below.
    settings->reduce_motion_enabled = false;
    begin(ON_THE_WAY, {MINE, TURBO});
    drag(card(0).center(), match->camera().board_rect_at_rest().center());
    EXPECT_EQ(item(0), MINE);
    EXPECT_EQ(items->targeting().mode(), ItemTargeting::NONE);
    EXPECT_TRUE(items->all<AimLayer>()[0]->all<ItemGlyph>()[0]->is_shown()) << "it flies back into the bag";

    // Turbo is dropped on the dice twice. Before the roll there is nothing to double, so it is
    // refused with a reason; after a roll of 3 and 5 it is used up and the dice become 6 and 10.
    drag(card(1).center(), hud->dice_tray_global_rect().center());
    EXPECT_EQ(items->hint().text(), reason_text("turbo_needs_dice"));
    roll(3, 5);
    drag(card(1).center(), hud->dice_tray_global_rect().center() + TOUCH_LIFT);
    EXPECT_EQ(item(1), NONE);
    EXPECT_EQ(turns().dice_pool().values(), (DieValues{6, 10}));
}

TEST_F(BagTable, ThePauseButtonWorksWhileATargetIsChosen)
{
    begin(ON_THE_WAY, {MINE});
    int pauses = 0;
    hud->pause_button().show();
    // The counter shows that the tap arrives at the button exactly once, although targeting is
    // active at that moment.
    hud->pause_button().pressed.connect(hud, [&] { pauses++; });
    items->targeting().begin_targeting(0, ItemTargeting::TAP);
    step(2);
    tap(hud->pause_button().center());
    EXPECT_EQ(pauses, 1);
    tap(match->camera().board_rect_at_rest().center());
    EXPECT_EQ(turns().state(), TurnState::WAITING_FOR_ROLL) << "a tap on the board chooses a target, but doesn't roll";
    // The card is tapped before the targeting gets a touch directly. That touch must neither start
    // a new choice nor use up the mine.
    tap(card(0).center());
    items->targeting().touch(match->camera().board_rect_at_rest().center());
    EXPECT_EQ(items->targeting().mode(), ItemTargeting::NONE) << "without an active item, a touch chooses no target";
    EXPECT_EQ(item(0), MINE);
}

TEST_F(BagTable, PortalsArePlacedInTwoSteps)
{
    begin(ON_THE_WAY, {PORTAILS});
    // The drag places only the first end of the portal. A tap on the same cell takes it back, and
    // -1 stands for no first cell.
    drag(card(0).center(), finger_for(30));
    ItemTargeting& targeting = items->targeting();
    ASSERT_EQ(targeting.portal_first_cell(), 30);
    tap(cell(30));
    EXPECT_EQ(targeting.portal_first_cell(), -1);
    // Cell 31 becomes the new first end. Cell 5 is refused as too far away, but the first end is
    // kept, so that 36, five cells further, can still complete the pair.
    tap(cell(31));
    tap(cell(5));
    EXPECT_EQ(items->hint().text(), reason_text("portal_gap_too_large"));
    tap(cell(36));
    press_button(items->hint(), "TapConfirm");
    ASSERT_TRUE(session().objects.device_at(31));
    // Both cells must lead to one and the same device, not to two separate ones.
    EXPECT_EQ(session().objects.device_at(31), session().objects.device_at(36));
}

TEST_F(BagTable, ItemsShowWhetherTheyCanBeUsedNow)
{
    begin(ON_THE_WAY, {TURBO, GEL});
    // Before the roll, turbo has to wait for dice, whereas the other item can be used at once.
    EXPECT_EQ(card(0).state(), ItemCard::WAIT);
    EXPECT_EQ(card(1).state(), ItemCard::READY);
    // The counter is set before `give`, because `give` emits the signal after which the cards are
    // read again. The bag now has one item, so the second card becomes empty.
    session().items_used_this_turn = 1;
    give({MINE});
    EXPECT_EQ(card(0).state(), ItemCard::LOCKED);
    EXPECT_EQ(card(1).state(), ItemCard::EMPTY);
    session().items_used_this_turn = 0;
    roll(3, 5);
    // The pawn plays both dice in one move, 20 + 3 + 5 = 28, which ends the turn and hands it to a
    // computer.
    turns().play_pawn_to_landing(0, RING, 28);
    show();
    ASSERT_TRUE(setup->is_ai(turns().active_player()));
    EXPECT_EQ(card(0).item(), MINE) << "the player's bag stays visible while computers play";
    EXPECT_EQ(card(0).state(), ItemCard::IDLE);
}

TEST_F(BagTable, NothingIsDrawnWhileThePlayerThinks)
{
    // Motion is on, so an animation that never ends would keep the idle time at zero. Twenty
    // seconds leave ordinary ones enough time to finish.
    settings->reduce_motion_enabled = false;
    begin(ON_THE_WAY, {GEL, SHIELD});
    roll(3, 5);
    tree.run_for(20);
    EXPECT_GT(tree.idle_time(), 0) << "the screen is still while the player can use an item";
    items->targeting().begin_targeting(0, ItemTargeting::TAP);
    tree.run_for(20);
    EXPECT_GT(tree.idle_time(), 0) << "the screen is still while the player chooses a target";
}

// Questions -----------------------------------------------------------------------------------------------------------

TEST_F(BagTable, OnASharedPhoneTheDiceCoverNoText)
{
    seat(4);
    begin({});
    step(30);
    // Five turns are one more than there are seats, so the layout is checked for more than the
    // first player.
    for (int turn = 0; turn < 5; turn++) {
        EXPECT_FALSE(hud->dice_in_bottom_bar()) << turn;
        EXPECT_TRUE(hud->dice_tray_global_rect().intersection(hud->turn_text_global_rect()).is_empty()) << turn;
        // With no pawn on the board, 1 and 2 allow no move, so the turn can be passed straight
        // after the roll.
        roll(1, 2);
        step(30);
        turns().freestyle_pass_turn();
        step(30);
    }
}

TEST_F(BagTable, OnASmallSharedPhoneTheBoardStaysLarge)
{
    seat(4);
    for (const Vec2 phone : {Vec2{568, 320}, {640, 360}, {667, 375}, {736, 414}}) {
        hold(phone);
        begin({});
        step(60);
        // The board has to keep 65 % of the window's height: on the lowest phone, 320 high, that
        // is more than 208.
        EXPECT_GT(match->camera().board_rect_at_rest().size.y, 0.65f * phone.y) << phone.x;
        for (int seat = 0; seat < 4; seat++)
            EXPECT_TRUE(hud->turn_text_global_rect().intersection(hud->chip_global_rect(seat)).is_empty()) << phone.x;
    }
}

TEST_F(BagTable, OnATabletTheBoardStaysLarge)
{
    for (const Vec2 tablet : {Vec2{1024, 768}, {1080, 810}, {768, 1024}}) {
        hold(tablet);
        begin({});
        step(60);
        const Rect board = match->camera().board_rect_at_rest();
        // The board has to keep 62 % of the width, more than about 635 of 1024 on the first
        // tablet, without reaching under the bag.
        EXPECT_GT(board.size.x, 0.62f * tablet.x) << tablet.x;
        EXPECT_TRUE(board.intersection(items->bag().interface_rect()).is_empty()) << tablet.x;
    }
}

TEST_F(BagTable, KeepsNoRoomForConfirmingMoves)
{
    hold({320, 568});
    std::vector<float> widths;
    for (const bool confirms : {false, true}) {
        // The setting is changed before each match begins, and the resulting board widths are
        // compared. If room were reserved for a confirm button, the second board would be
        // narrower.
        settings->validate_moves_enabled = confirms;
        begin({});
        step(60);
        widths.push_back(match->camera().board_rect_at_rest().size.x);
    }
    EXPECT_FLOAT_EQ(widths[0], widths[1]) << "moves are final in matches with items";
}

TEST_F(BagTable, AQuestionFollowsTheBagIfThePhoneIsTurnedUpsideDown)
{
    hold({844, 390});
    // The free strip of 47 is on the left at first: 47 + 797 = 844. Later it is on the right,
    // while the window keeps its size, so only `announce` tells the interface about the change.
    device.script().safe_area = {{47, 0}, {797, 390}};
    device.announce();
    begin({}, {MINE, TURBO});
    service<GameEvents>().freestyle_choice_requested.emit(0, "mine", 12);
    step(60);
    ASSERT_TRUE(items->choice_panel().is_shown());
    device.script().safe_area = {{0, 0}, {797, 390}};
    device.announce();
    step(60);
    // The bag and the question both depend on the safe area. If only one of them followed the
    // change, they would overlap.
    EXPECT_TRUE(items->choice_panel().interface_rect().intersection(items->bag().interface_rect()).is_empty());
}

TEST_F(BagTable, OnAPhoneNoTextLiesOverTheOpenHistory)
{
    hold({740, 360});
    begin({});
    const auto& text = part<Label>("DicePrompt");
    // The panel is opened first and closed afterwards, which also shows that the text comes back.
    for (const bool is_open : {true, false}) {
        part<Control>("HistoryPanel").set_visible(is_open);
        step(2);
        EXPECT_EQ(text.opacity(), is_open ? 0 : 1);
    }
}

TEST_F(BagTable, OnASharedPhoneADragEndsWithTheTurn)
{
    seat(4);
    // A share of 0 leaves the finger on the card where it was pressed; 0.7 stops it on the way to
    // the target. The turn ends in both situations while the finger is still down.
    for (const float share : {0.f, 0.7f}) {
        begin(ON_THE_WAY, {MINE});
        // The next player gets the same item in the same slot. A drag that remembered only the
        // slot would now use that one.
        session().inventory.replace(1, 0, MINE);
        roll(1, 2);
        const Vec2 start = card(0).center(), target = finger_for(30);
        drag(start, glm::mix(start, target, share), false);
        // The move uses both dice, 20 + 1 + 2 = 23, so the turn passes to the next seat.
        turns().play_pawn_to_landing(0, RING, 23);
        show();
        ASSERT_EQ(turns().active_player(), 1);
        tree.input().push({.kind = InputEvent::Kind::MOVE, .position = target, .finger = 0, .is_held = true});
        release(target);
        // The inventory is asked for seat 1 directly, because `item` reads the bag of seat 0.
        EXPECT_EQ(session().inventory.item_at(1, 0), MINE) << "the next player's item was used, " << share;
        EXPECT_FALSE(items->sheet().is_open());
        EXPECT_EQ(items->targeting().mode(), ItemTargeting::NONE);
    }
}

TEST_F(BagTable, AFullBagOffersAnExchange)
{
    // Each call starts a new match with both slots taken. Pawn 0 moves from 1 to 6 with the 5 and
    // receives an item for which there is no room; the 1 is still to be played.
    const auto open_box = [this] {
        begin({{0, -1, RING, 1}}, {MINE, SHIELD});
        session().forced_units = {0.9999}; // the last item in the list
        roll(5, 1);
        turns().play_pawn_to_landing(0, RING, 6);
        show();
        ASSERT_TRUE(items->choice_panel().is_shown());
    };
    open_box();
    const Vec2 new_card = items->choice_panel().find<ItemCard>("NewItemCard")->center();
    drag(new_card, new_card - Vec2(0, 200));
    EXPECT_TRUE(items->choice_panel().is_shown()) << "the card was dropped beside the bag, so the question stays open";
    drag(new_card, card(1).center(), false);
    // This release is marked as cancelled although the finger is right above a card of the bag,
    // where a normal release would make the exchange.
    tree.input().push(
        {.kind = InputEvent::Kind::RELEASE, .position = card(1).center(), .finger = 0, .is_cancelled = true});
    step();
    EXPECT_TRUE(items->choice_panel().is_shown()) << "a telephone call ended the drag, which must replace nothing";
    step(30);
    drag(new_card, card(1).center());
    EXPECT_FALSE(items->choice_panel().is_shown());
    EXPECT_EQ(item(0), MINE);
    EXPECT_EQ(item(1), GEL);

    open_box();
    // A tap on a card of the bag answers the question as well, and replaces that very card.
    tap(card(0).center());
    EXPECT_EQ(item(0), GEL);

    open_box();
    // The answer can also arrive as an event while the player is still thinking. Panel and
    // darkening must then go without any touch.
    service<GameEvents>().freestyle_choice_resolved.emit(0); // by the server, as the time was up
    EXPECT_FALSE(items->choice_panel().is_shown());
    EXPECT_FALSE(items->overlay().is_active()) << "the board is no longer darkened";

    open_box();
    // Refusing keeps the bag as it was. The unplayed 1 is the reason why the turn goes on.
    press_button(items->choice_panel(), "RefuseButton");
    EXPECT_FALSE(items->choice_panel().is_shown());
    EXPECT_EQ(item(0), MINE);
    EXPECT_EQ(turns().state(), TurnState::WAITING_FOR_SELECTION) << "the turn continues";
}

TEST_F(BagTable, APortalAsksBeforeUse)
{
    for (const bool goes : {false, true}) {
        hold({goes ? 390 : 320, 844});
        begin({{0, -1, RING, 1}, {1, -1, RING, 30}});
        // The portal joins cells 4 and 12. Pawn 0 reaches its near end with the 3: 1 + 3 = 4.
        session().objects.add_device(PORTAILS, 2, {4, 12}, 8);
        roll(3, 5);
        turns().play_pawn_to_landing(0, RING, 4);
        show();
        ASSERT_TRUE(items->portal_panel().is_shown());
        EXPECT_EQ(helper(), "Traverser le portail ?");
        EXPECT_LE(items->portal_panel().interface_rect().end().x, goes ? 390 : 320);
        press_button(items->portal_panel(), goes ? "YesButton" : "NoButton");
        show();
        EXPECT_FALSE(items->portal_panel().is_shown());
        // Accepting carries the pawn on to 12, refusing leaves it on 4. The 5 is still unplayed in
        // both cases, so the turn waits for a selection.
        EXPECT_EQ(match->board_manager().get_pawn_by_id(0)->progress, goes ? 12 : 4);
        EXPECT_EQ(turns().state(), TurnState::WAITING_FOR_SELECTION);
    }
}

TEST_F(BagTable, WithoutAMoveThePlayerUsesAnItemOrPasses)
{
    for (const bool passes : {false, true}) {
        begin({}, {TURBO, MINE});
        // Without a pawn on the board, 3 and 5 allow no move. Turbo would make them 6 and 10, so
        // its card is marked as a way out, but the mine can't change the dice and isn't marked.
        roll(3, 5);
        ASSERT_TRUE(items->pass_button().is_shown());
        EXPECT_TRUE(card(0).shows_rescue());
        EXPECT_FALSE(card(1).shows_rescue());
        EXPECT_EQ(helper(), "Aucun coup · un objet peut t'aider, ou passe");
        if (passes)
            tap(items->pass_button().center());
        else
            drag(card(0).center(), hud->dice_tray_global_rect().center() + TOUCH_LIFT);
        EXPECT_FALSE(items->pass_button().is_shown());
        // Passing gives the turn away, while using the item keeps it with player 0. The pass
        // button disappears either way.
        EXPECT_EQ(turns().active_player() == 0, !passes);
    }
}

TEST_F(BagTable, OpeningTheBagDoesNotMoveTheDice)
{
    seat(4);
    for (const Vec2 phone : {Vec2{390, 844}, {360, 780}}) {
        hold(phone);
        begin(ON_THE_WAY);
        step(60);
        const bool are_in_bar = hud->dice_in_bottom_bar();
        for (int turn = 0; turn < 8; turn++) {
            // The pair is forced each time, because the roll is requested here directly. If there
            // is no turn to pass, the call returns false and the player rolls instead.
            match->dice().set_forced_pair(1, 2);
            if (!turns().freestyle_pass_turn())
                turns().request_roll();
            // Every frame is checked, not just the last one: dice that jump to another place and
            // back would otherwise go unnoticed.
            for (int frame = 0; frame < 60; frame++, step())
                ASSERT_EQ(hud->dice_in_bottom_bar(), are_in_bar) << phone.x << ", turn " << turn << " frame " << frame;
        }
    }
}

TEST_F(BagTable, OnlyDigitsPlayBoostedDice)
{
    begin({{0, -1, RING, 20}, {1, -1, RING, 5}}, {TURBO});
    roll(6, 4);
    // Turbo doubles 6 and 4 to 12 and 8, values of which the first is more than a single die can
    // show.
    ASSERT_TRUE(turns().freestyle_activate(0).ok);
    ASSERT_EQ(turns().dice_pool().values(), (DieValues{12, 8}));
    turns().set_active_pawn(0);
    const auto press_key = [this](Key key) {
        tree.input().push({.kind = InputEvent::Kind::KEY_DOWN, .key = key});
        step();
        show();
    };
    // F2 must leave both dice unplayed. The digit 8 then plays the die with that value: 20 + 8 =
    // 28.
    press_key(Key::F2);
    EXPECT_EQ(turns().dice_pool().size(), 2);
    press_key(Key::DIGIT_8);
    EXPECT_EQ(match->board_manager().get_pawn_by_id(0)->progress, 28);
}

TEST_F(BagTable, BagsDisappearAtTheEndOfTheMatch)
{
    begin(ON_THE_WAY, {MINE});
    service<GameEvents>().game_over.emit(Seats{0, 1, 2, 3});
    // The order matters: this signal normally refreshes the bags, and it must not bring them back
    // once the match is over.
    service<GameEvents>().freestyle_state_changed.emit(); // emitted by the last move
    step(2);
    EXPECT_FALSE(items->bag().is_shown());
    for (const MiniBag* mini : hud->all<MiniBag>())
        EXPECT_FALSE(mini->is_shown());
}

TEST_F(BagTable, ARefusalOfTheServerIsExplained)
{
    begin(ON_THE_WAY, {MINE});
    const auto refuse = [](const char* reason, MatchOp op) {
        service<GameEvents>().net_intent_rejected.emit(reason, int(op), -1);
    };
    // This refusal comes first, while the hint is still empty, so that an unwanted message could
    // be noticed.
    refuse("item_no_choice_pending", MatchOp::INTENT_ITEM_CHOICE);
    EXPECT_EQ(items->hint().text(), "") << "the server has already chosen for the player";
    refuse("item_invalid_cell", MatchOp::INTENT_ITEM_ACTIVATE);
    EXPECT_EQ(items->hint().text(), "Cette case n'est pas valide.");
}

// The feed ------------------------------------------------------------------------------------------------------------

TEST_F(BagTable, TheFeedDescribesWhatItemsDo)
{
    // The result is empty if the event gives no line at all. `is_own` answers for every seat
    // whether it belongs to the reader, who may learn more about his own items.
    const auto line_for = [](std::string_view event, bool is_own = false) {
        const auto line = feed_line_of(*parse_json(event), [&](int) { return is_own; });
        return line ? line->text : "";
    };
    EXPECT_EQ(line_for(R"({"type": "forced_move", "player": 1, "kind": "ressort", "steps": 2, "shortened": true})"),
        "Ressort ! Vert recule de 2 · barrière");
    EXPECT_EQ(line_for(R"({"type": "portal_traversed", "player": 0, "from_progress": 20, "to_progress": 30})"),
        "Portail ! Bleu avance de 10");
    EXPECT_EQ(line_for(R"({"type": "mine_placed", "seat": 2})"), "Rouge a posé une mine… quelque part");
    EXPECT_EQ(
        line_for(R"({"type": "mine_placed", "seat": 2, "ring_index": 5})", true), "Mine posée · toi seul la vois");
    EXPECT_EQ(line_for(R"({"type": "dice_boosted", "seat": 0, "before": [3, 5], "after": [6, 10]})"),
        "Turbo ×2 : 3 + 5  →  6 + 10");
    // The event doesn't name the capturing player, so the colour has to come from the pawn: with
    // four pawns to a seat, pawn 5 belongs to seat 1, which is Vert.
    EXPECT_EQ(line_for(R"({"type": "forced_capture", "pawn_id": 5, "victim_pawn_id": 9, "victim_player": 2})"),
        "Capture ! Vert prend un pion de Rouge");
    EXPECT_EQ(line_for(R"({"type": "portal_offered", "player": 0})", true), "") << "the player is asked instead";
    EXPECT_EQ(line_for(R"({"type": "shield_absorbed", "player": 0, "source": "mine"})"), "")
        << "the message about the mine mentions the shield";
}

TEST_F(BagTable, TheFeedDoesNotCoverTheTurnBanner)
{
    begin(ON_THE_WAY);
    service<GameEvents>().freestyle_event.emit(*parse_json(R"({"type": "mine_placed", "seat": 2})"));
    service<GameEvents>().turn_ended.emit(3, 0);
    step(3);
    const Control& banner = hud->turn_banner();
    const auto* feed = items->find<MatchFeed>("Feed");
    // Both have to be visible with something in the feed; otherwise the missing overlap would
    // prove nothing.
    ASSERT_TRUE(banner.is_shown() && feed && feed->child_count() > 0);
    EXPECT_TRUE(feed->interface_rect().intersection(banner.interface_rect()).is_empty());
}
