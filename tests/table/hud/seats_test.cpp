/*
 * Checks the arrangement of a table whose players may sit around one screen: plates, dice dock,
 * undo button, banner, notices and the dialog that names a player's colour. SeatScreenLayout is
 * tested with bare rectangles. The other tests open a match, often at several window sizes and for
 * each seat, and compare places on the screen, mainly to show that they don't overlap. Dice lie on
 * the board before a roll and in the dock after it, so both places count. Controls slide and fade,
 * which is why frames are stepped before measuring.
 */
#include "engine/ui/widgets/panel.h"
#include "game/table/board/dice/board_dice_3d.h"
#include "game/table/feedback/game_toast_layer.h"
#include "game/table/feedback/open.h"
#include "game/table/hud/seats/seat_anchor_layer.h"
#include "game/table/hud/seats/seat_reveal_modal.h"
#include "game/table/hud/seats/your_turn_overlay.h"
#include "tests/table/hud/table.h"
#include <glm/gtc/constants.hpp>

using enum PawnState;

// One point for each seat on a board that covers x from 50 to 350 and y from 250 to 550: bottom
// left, top left, top right, bottom right.
static constexpr Vec2 YARDS[] = {{120, 480}, {120, 320}, {280, 320}, {280, 480}};

TEST(SeatScreenLayout, GivesEachSeatTheBandOnItsSide)
{
    // Leaves 250 above and below the board but only 50 beside it, so the seats get bands at the
    // top and bottom.
    const Rect upright{{0, 0}, {400, 800}};
    auto anchors = SeatScreenLayout::resolve({{50, 250}, {300, 300}}, YARDS, upright, {}, true);
    ASSERT_EQ(anchors.size(), 4u);
    EXPECT_EQ(anchors[0].side, SeatSide::BOTTOM);
    EXPECT_EQ(anchors[1].side, SeatSide::TOP);
    EXPECT_EQ(anchors[0].facing, 0);
    // Half a turn, so that the player at the top edge can read the plate.
    EXPECT_NEAR(anchors[1].facing, glm::pi<float>(), 1e-5f);
    // The board begins at 250, and the band ends 8 before it.
    EXPECT_EQ(anchors[1].zone.end().y, 242);

    // As close to the yard as the free space allows, at the board or at the edge of the screen.
    EXPECT_EQ(anchors[0].center_for({100, 60}, 0), Vec2(120, 588));
    // The last argument goes from 0, at the board, to 1, at the edge of the screen. For a height
    // of 60, these are 550 + 8 + 30 = 588 and 800 - 30 = 770.
    EXPECT_EQ(anchors[0].center_for({100, 60}, 1), Vec2(120, 770));
    // Centred on the yard at x = 120, a width of 300 would begin at -30. It is moved right until
    // it begins at 0, so its centre is at 150.
    EXPECT_EQ(anchors[0].center_for({300, 60}, 1), Vec2(150, 770));

    // Here 250 are free on the left and right and only 50 above and below, so the bands move to
    // the sides.
    const Rect wide{{-200, 200}, {800, 400}};
    anchors = SeatScreenLayout::resolve({{50, 250}, {300, 300}}, YARDS, wide, {}, true);
    EXPECT_EQ(anchors[0].side, SeatSide::LEFT);
    EXPECT_EQ(anchors[2].side, SeatSide::RIGHT);
    // At the side, a plate is turned by a quarter, so its height of 60 becomes its width on the
    // screen.
    EXPECT_NEAR(anchors[2].footprint({100, 60}).x, 60, 1e-3f);
    EXPECT_TRUE(SeatScreenLayout::resolve({}, YARDS, wide, {}, true).empty());
}

TEST(SeatScreenLayout, ReturnsTheLargestUncoveredPart)
{
    const Rect band{{0, 0}, {400, 100}};
    EXPECT_EQ(SeatScreenLayout::cut(band, {{0, 0}, {400, 30}}), (Rect{{0, 30}, {400, 70}}));
    // Two parts would remain: 400 x 10 below the covered corner, or 300 x 100 to its right. The
    // larger one is returned, even though the band loses some of its width.
    EXPECT_EQ(SeatScreenLayout::cut(band, {{0, 0}, {100, 90}}), (Rect{{100, 0}, {300, 100}}));
    // An area that covers the whole band leaves nothing, while one that doesn't touch it, as in
    // the next line, leaves the band unchanged.
    EXPECT_TRUE(SeatScreenLayout::cut(band, band.grown(5)).is_empty());
    EXPECT_EQ(SeatScreenLayout::cut(band, {{500, 0}, {10, 10}}), band);
}

using Plates = HudTable;

TEST_F(Plates, ThrownDiceDoNotCoverTheItemsOfSeats)
{
    // screen_point() gives a single point of a die, so the items are grown by this much to allow
    // for its extent.
    constexpr float HALF_A_DIE = 12;
    for (const Vec2 window : {Vec2{390, 738}, {390, 844}, {360, 640}}) {
        hold(window);
        open({{0, -1, RING, 20}, {1, -1, RING, 30}});
        std::array<const Control*, 4> all_hung;
        for (int seat = 0; seat < 4; seat++) {
            auto items = std::make_unique<Control>();
            items->set_minimum_size({53, 25});
            // Kept for measuring, because the HUD owns the control once it is hung up. The array
            // is made anew for each window, as its pointers belong to one table.
            all_hung[std::size_t(seat)] = items.get();
            hud->hang_below_chip(seat, std::move(items));
        }
        roll(3, 5);
        step(60);
        const auto* dice = BoardDice3D::find_active(tree);
        for (int seat = 0; seat < 4; seat++) {
            const Rect hung = all_hung[std::size_t(seat)]->interface_rect();
            for (const int die : {0, 1})
                EXPECT_FALSE(hung.grown(HALF_A_DIE).contains(dice->screen_point(die))) << window.y << ", seat " << seat;
            EXPECT_TRUE(hung.position.x >= 0 && hung.end().x <= window.x);
        }
    }
}

TEST_F(Plates, StayOnTheScreenWhenTheComputerTakesSeats)
{
    for (const int people : {3, 4})
        for (const Vec2 window : {Vec2{320, 568}, {390, 844}, {844, 390}}) {
            SCOPED_TRACE(fmt::format("{} people, {} wide", people, window.x));
            // Seats handed over in the previous round are still marked in the setup, so they are
            // given back before people are seated again.
            setup->restore_seat_handoffs();
            seat(people);
            hold(window);
            open();
            for (int seat = 1; seat < people; seat++)
                turns().hand_seat_to_ai(seat, AiDifficulty::RANDOM);
            step(2);
            // The last seat is on the right half of the board, with three people as well as with
            // four, so its plate is the one that could grow beyond the right edge.
            EXPECT_LE(hud->chip_global_rect(people - 1).end().x, window.x);
            EXPECT_TRUE(hud->chip(1).has_ai_badge());
        }
}

using SharedTable = HudTable;

TEST_F(SharedTable, TheDiceMoveToTheCurrentPlayer)
{
    seat(4);
    open();
    const Rect board = match->camera().board_rect_at_rest();
    auto& dock = part<DicePoolDock>("DicePoolDock");
    EXPECT_FALSE(hud->dice_in_bottom_bar());
    EXPECT_GT(dock.center().y, board.end().y);

    // With these dice nobody can move, so the turn passes straight on to seat 1.
    match->dice().set_forced_pair(1, 2);
    turns().request_roll();
    step(20);
    EXPECT_EQ(dock.seat(), 0); // the roll is still being shown
    show();
    step(60);
    EXPECT_EQ(dock.seat(), 1);
    // Seat 1 sits at the top, so the dock has to cross the board and turn by half a turn to face
    // this player.
    EXPECT_LT(dock.center().y, board.position.y);
    EXPECT_NEAR(dock.rotation(), glm::pi<float>(), 1e-5f);
    // The dice aren't in the bottom bar here, so the tray that others must avoid is the dock
    // itself.
    EXPECT_EQ(hud->dice_tray_global_rect(), dock.interface_rect());
}

TEST_F(SharedTable, TheDiceToRollStayVisible)
{
    seat(4);
    for (const Vec2 window : {Vec2{320, 640}, {390, 844}, {844, 390}, {768, 1024}, {1280, 720}})
        for (int player = 0; player < 4; player++) {
            SCOPED_TRACE(fmt::format("{} x {}, seat {}", window.x, window.y, player));
            hold(window);
            // The second argument is the seat whose turn it is; its first pawn has the id 4 *
            // player.
            open({{4 * player, player, RING, 20}}, player);
            const auto* lying = BoardDice3D::find_active(tree);
            const auto& dock = part<DicePoolDock>("DicePoolDock");
            step(60);
            // Before the roll, the dice lie on the board and the dock is transparent. The banner
            // must then leave both the dice and the four plates uncovered.
            EXPECT_EQ(dock.tint().a, 0) << "the dock is empty";
            const auto& banner = *part<YourTurnOverlay>("YourTurnOverlay").find<PanelBox>("Banner");
            EXPECT_TRUE(banner.is_visible());
            EXPECT_TRUE(banner.interface_rect().intersection(lying->resting_rect()).is_empty());
            for (int other = 0; other < 4; other++)
                EXPECT_TRUE(banner.interface_rect().intersection(hud->chip_global_rect(other)).is_empty());
            roll(6, 6);
            step(60);
            // After the roll, dock and banner change roles: the dock is opaque, the banner is
            // gone, and now the dock must keep clear of the place where the dice rest.
            EXPECT_EQ(dock.tint().a, 1);
            EXPECT_FALSE(banner.is_visible());
            EXPECT_TRUE(dock.interface_rect().intersection(lying->resting_rect()).is_empty());
        }
}

TEST_F(SharedTable, TheDiceMoveImmediatelyToTheRollingPlayersYard)
{
    seat(4);
    std::vector<Rect> places;
    // Seat 0 has no pawn that could move, so the first roll passes the turn to seat 1. After 60
    // frames the dock has had a second to get there; after 15 it may still be on its way when seat
    // 1 rolls. Both must end at the same place.
    for (const int frames_until_roll : {60, 15}) {
        open({{4, 1, RING, 20}, {5, 1, RING, 30}});
        roll(1, 2);
        step(frames_until_roll);
        roll(1, 3);
        step(60);
        places.push_back(hud->dice_tray_global_rect());
    }
    EXPECT_EQ(places[0], places[1]);
}

TEST_F(SharedTable, TheUndoButtonDoesNotCoverTheRemainingDice)
{
    seat(4);
    // Validation is what lets a move be taken back, so without it there would be no undo button to
    // measure.
    settings->validate_moves_enabled = true;
    settings->board_view_mode = SettingsManager::IMMERSIVE;
    for (const Vec2 window : {Vec2{390, 844}, {740, 360}, {1024, 768}})
        for (int player = 0; player < 4; player++) {
            SCOPED_TRACE(fmt::format("{} x {}, seat {}", window.x, window.y, player));
            hold(window);
            open({{4 * player, player, RING, 20}, {4 * player + 1, player, RING, 30}}, player);
            roll(1, 3);
            // Uses the 1, from 20 to 21. The 3 remains, so dice and undo button are needed at the
            // same time.
            turns().play_pawn_to_landing(4 * player, RING, 21);
            show();
            step(60);
            const auto& undo = *part<Control>("SeatValidationBar").find<Button>("UndoButton");
            ASSERT_TRUE(undo.is_shown());
            for (const DieButton* die : dice())
                EXPECT_TRUE(undo.interface_rect().intersection(die->interface_rect()).is_empty());
        }
}

/// If the board was tilted, its yards are near the middle of the space beside it.
TEST_F(SharedTable, TheUndoButtonDoesNotCoverDiceBesideATiltedBoard)
{
    seat(4);
    settings->validate_moves_enabled = true;
    open({{0, 0, RING, 20}, {1, 0, RING, 30}});
    roll(1, 3);
    turns().play_pawn_to_landing(0, RING, 21);
    show();
    // The yard's x of 272 is close to the middle of the zone, which reaches from 172 to 382. Dice
    // and buttons can't both be centred there and must move apart.
    const SeatAnchor anchor{.zone = {{172, 150}, {210, 100}}, .focus = {272, 300}};
    // Computes a place from the anchor alone, without waiting for the layout. The anchor is
    // applied first, so that size and distance are those for this seat.
    const auto place = [&](auto& control) {
        control.apply_seat_anchor(anchor);
        const Vec2 size = control.minimum_size();
        return Rect{anchor.away_from_yard(control.distance_from_yard(anchor)).center_for(size) - size / 2.f, size};
    };
    const Rect dice = place(part<DicePoolDock>("DicePoolDock"));
    const Rect buttons = place(part<TurnValidationBar>("SeatValidationBar"));
    EXPECT_TRUE(dice.intersection(buttons).is_empty());
    // The dice may give way to the left, but not beyond the start of the zone.
    EXPECT_GE(dice.position.x, 172);
}

TEST_F(SharedTable, TheDiceStayInTheBarIfSeatsHaveNoSpace)
{
    seat(2);
    hold({320, 480});
    open();
    EXPECT_TRUE(hud->dice_in_bottom_bar());
    // The match isn't opened again, so the dice must leave the bar as soon as a new size gives the
    // seats enough room.
    for (const Vec2 window : {Vec2{768, 1024}, {320, 640}, {568, 320}}) {
        hold(window);
        EXPECT_FALSE(hud->dice_in_bottom_bar()) << window.x;
    }
}

TEST_F(SharedTable, PanelsDoNotCoverDice)
{
    seat(4);
    for (const Vec2 window : {Vec2{390, 844}, {844, 390}, {1280, 720}})
        for (int player = 0; player < 4; player++) {
            SCOPED_TRACE(fmt::format("{} x {}, seat {}", window.x, window.y, player));
            hold(window);
            open({{4 * player, player, RING, 20}, {4 * player + 1, player, RING, 30}}, player);
            step(60);
            auto& history = part<Control>("HistoryPanel");
            // Shown directly and not through its button, so the check is the same for phones and
            // wide windows.
            history.show();
            step();
            const auto* lying = BoardDice3D::find_active(tree);
            EXPECT_TRUE(history.interface_rect().intersection(lying->resting_rect()).is_empty());
            // The roll moves the dice from the board to the tray, so the open panel has to avoid a
            // second place.
            roll(3, 5);
            step(60);
            EXPECT_TRUE(history.interface_rect().intersection(hud->dice_tray_global_rect()).is_empty());
        }
}

TEST_F(SharedTable, TheTextStaysBesideTheDiceAfterARotation)
{
    seat(4);
    hold({390, 844});
    open();
    hold({844, 390});
    step(60);
    // 422 is half of the new width. Seat 0 has its yard on the left, so its dice and their text
    // must both have moved to that half.
    EXPECT_LT(part<DicePoolDock>("DicePoolDock").center().x, 422);
    EXPECT_LT(part<Label>("DicePrompt").center().x, 422);
}

using YourTurn = HudTable;

TEST_F(YourTurn, IsNotCoveredByNotices)
{
    open_feedback(tree);
    for (const Vec2 window : {Vec2{390, 844}, {360, 640}, {844, 390}, {1280, 720}}) {
        SCOPED_TRACE(fmt::format("{} x {}", window.x, window.y));
        hold(window);
        open();
        auto& notices = *match->interface_layer().find<GameToastLayer>("GameToastLayer");
        // Two notices at once, the second a long one, need the most room where the window is
        // narrow.
        notices.tell("Barrière formée", "ic_block");
        notices.tell("Bravo ! Ton pion est en mouvement.", "ic_check");
        step(30);
        const auto& banner = part<YourTurnOverlay>("YourTurnOverlay").banner();
        ASSERT_TRUE(banner.is_shown());
        for (const GameToast* notice : notices.all<GameToast>()) {
            const Rect place = notice->interface_rect();
            EXPECT_TRUE(place.intersection(banner.interface_rect()).is_empty());
            EXPECT_TRUE(place.intersection(BoardDice3D::find_active(tree)->resting_rect()).is_empty());
            // Avoiding banner and dice must not push a notice off the lower edge.
            EXPECT_LE(place.end().y, window.y);
        }
    }
}

TEST_F(YourTurn, IsAnnouncedToPeopleWhoMustRoll)
{
    // Asked before open(): the default setup has a person at seat 0 and none at seat 1.
    EXPECT_TRUE(YourTurnOverlay::announces_seat(0));
    EXPECT_FALSE(YourTurnOverlay::announces_seat(1));
    EXPECT_EQ(YourTurnOverlay::banner_text(0), "C'EST TON TOUR");
    open();
    auto& overlay = part<YourTurnOverlay>("YourTurnOverlay");
    step(20);
    EXPECT_GT(overlay.glow_level(), 0.9f);
    // No frames are drawn while the match waits.
    step(60 * 30);
    // After half a minute the glow must have come to rest at its fixed level. The positive idle
    // time below shows that it no longer asks for frames.
    EXPECT_FLOAT_EQ(overlay.glow_level(), YourTurnOverlay::GLOW_REST);
    EXPECT_GT(tree.idle_time(), 0);
    roll(1, 2);
    step(30);
    EXPECT_EQ(overlay.glow_level(), 0);

    seat(2);
    // With two people at one device, "your turn" would leave open who is meant, so the banner
    // names the colour.
    EXPECT_EQ(YourTurnOverlay::banner_text(2), "AU TOUR DU CAMP ROUGE");
}

TEST_F(YourTurn, IsOverWhenTheComputerTakesTheSeat)
{
    seat(2);
    open();
    auto& overlay = part<YourTurnOverlay>("YourTurnOverlay");
    step(20);
    EXPECT_GT(overlay.glow_level(), 0.9f);
    turns().hand_seat_to_ai(turns().active_player(), AiDifficulty::RANDOM);
    // No frame runs after the handover, so the text must change at once, while glow and banner
    // have 20 frames to fade.
    EXPECT_EQ(hud->find<Label>("TurnHelperLabel")->text(), "L'IA réfléchit…");
    step(20);
    EXPECT_EQ(overlay.glow_level(), 0);
    EXPECT_FALSE(overlay.banner().is_visible());

    open();
    roll(1, 2); // nobody can move, so it is the next player's turn
    match->dice().set_forced_pair(1, 2);
    turns().request_roll();
    turns().hand_seat_to_ai(turns().active_player(), AiDifficulty::RANDOM); // while the dice still roll
    // When the presentation catches up with the roll, it must not announce a seat that the
    // computer has taken meanwhile.
    show();
    step(20);
    EXPECT_EQ(part<YourTurnOverlay>("YourTurnOverlay").glow_level(), 0);
    EXPECT_FALSE(part<YourTurnOverlay>("YourTurnOverlay").banner().is_visible());
}

using SeatReveal = HudTable;

TEST_F(SeatReveal, ShowsThePlayersColorUntilATap)
{
    auto& modal = tree.root().add<SeatRevealModal>();
    int closings = 0;
    modal.closed.connect(&modal, [&] { closings++; });
    // Seats go from 0 to 3, so 4 must be ignored: nothing opens, and no closing is counted.
    modal.open(4);
    EXPECT_FALSE(modal.is_visible());
    modal.open(2);
    step(10);
    EXPECT_EQ(modal.find<Label>("SeatLabel")->text(), "Tu joues les Rouges");
    press({195, 400});
    tree.input().push({.kind = InputEvent::Kind::RELEASE, .finger = 0, .is_cancelled = true});
    step(30);
    EXPECT_TRUE(modal.is_visible()) << "a telephone call ended the touch";
    tap({195, 400});
    step(60);
    EXPECT_FALSE(modal.is_visible());
    // Waits beyond the time after which the dialog would close by itself. The tap has closed it
    // already, so the signal may not come a second time.
    step(60 * 3);
    EXPECT_FALSE(modal.is_visible());
    EXPECT_EQ(closings, 1);
    modal.open(0);
    step(60 * 4); // closes by itself
    EXPECT_EQ(closings, 2);
}
