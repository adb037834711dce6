/*
 * Checks which turns the history panel records, how their entries read, and when and where the
 * panel is visible. Turns reach it in three ways: played on the table, applied as server messages,
 * or emitted as bare events. The newest entry comes first, at index 0. A turn is entered once it
 * is over and has been shown, not while it can still be undone. The later tests treat the panel as
 * a control that must remember its state and stay reachable.
 */
#include "game/table/hud/history/history_panel.h"
#include "tests/table/hud/table.h"

using enum PawnState;

namespace {

// Looks up the panel at each call, so after another open() it reads the new table's panel and not
// the former one.
struct History : HudTable {
    const std::deque<TurnRecord>& entries() const { return part<HistoryPanel>("HistoryPanel").entries(); }
};

}

TEST_F(History, AddsATurnOnceItWasShown)
{
    // With validation, the turn stays open after its last die until validate_turn(), which leaves
    // time to undo a move.
    settings->validate_moves_enabled = true;
    open({{0, -1, RING, 10}, {1, -1, RING, 30}});
    roll(3, 1);
    // Plays the 3 first, from 10 to 13. After the undo, the pawn takes the 1 to 11 and then the 3
    // to 14.
    ASSERT_TRUE(turns().play_pawn_to_landing(0, RING, 13));
    show();
    ASSERT_TRUE(turns().undo_last_move());
    show();
    EXPECT_TRUE(turns().play_pawn_to_landing(0, RING, 11));
    show();
    EXPECT_TRUE(entries().empty());
    // The state decides when to stop, so the result of a single try isn't checked. Three tries
    // keep the loop finite.
    for (int i = 0; i < 3 && turns().state() != TurnState::WAITING_FOR_VALIDATION; i++) {
        turns().play_pawn_to_landing(0, RING, 14);
        show();
    }
    ASSERT_TRUE(turns().validate_turn());
    show();
    ASSERT_EQ(entries().size(), 1u);
    EXPECT_EQ(entries()[0].header(), "Bleu — 3 et 1");
    // The order is that of the moves that counted, 1 before 3. The undone move to 13 leaves no
    // line.
    EXPECT_EQ(entries()[0].detail(), "Pion #0 avance de 1\nPion #0 avance de 3");
}

TEST_F(History, ContainsAllTurnsEvenIfTheServerIsAhead)
{
    setup->mode = GameSetup::ONLINE;
    setup->local_seat = 0;
    setup->player_count = 2;
    open();
    // Two players sit at 0 and 2, so 2 - seat is the other one. Four complete turns arrive without
    // a frame in between, and none may be lost when they are shown. Seat 2 played last, so its
    // "Rouge" comes first.
    for (const int seat : {0, 2, 0, 2}) {
        turns().apply_server_roll(Json::parse(R"({"a":1,"b":2,"nextState":"TURN_ENDED","dicePool":[]})"));
        turns().apply_server_turn_changed(seat, 2 - seat, 20, 0);
    }
    show();
    std::string headers;
    for (const TurnRecord& record : entries())
        headers += record.header() + "\n";
    EXPECT_EQ(headers, "Rouge — 1 et 2\nBleu — 1 et 2\nRouge — 1 et 2\nBleu — 1 et 2\n");
}

TEST_F(History, ShowsTheLastTwentyTurnsIncludingTheLatest)
{
    open();
    auto& events = service<GameEvents>();
    for (int turn = 0; turn < 22; turn++) {
        // One turn with two rolls: they share a header, separated by a comma. No move follows,
        // which gives the detail "Aucun coup possible".
        events.dice_outcome.emit(turn % 4, {6, 6}, 12, 2, true, true);
        events.dice_outcome.emit(turn % 4, {1, 2}, 3, 0, false, false);
        events.turn_ended.emit(turn % 4, (turn + 1) % 4);
    }
    EXPECT_EQ(entries().size(), HistoryPanel::MAX_ENTRIES);
    // The last of the 22 turns has the index 21, and 21 % 4 = 1 is the green seat.
    EXPECT_EQ(entries()[0].header(), "Vert — 6 et 6, 1 et 2");
    EXPECT_EQ(entries()[0].detail(), "Aucun coup possible");
    events.dice_outcome.emit(2, {5}, 5, 0, false, false);
    // This turn ends with a bust and the end of the game, without a turn_ended event, and must be
    // recorded all the same.
    events.turn_busted.emit(2);
    events.game_over.emit({2, 0});
    EXPECT_EQ(entries()[0].header(), "Rouge — 5");
    EXPECT_EQ(entries()[0].detail(), "Bust (trois six)");
}

TEST_F(History, StaysOpenOrClosedAsThePlayerLeftIt)
{
    hold({1280, 720});
    open();
    auto& panel = part<HistoryPanel>("HistoryPanel");
    EXPECT_FALSE(panel.is_visible());
    part<Button>("HistoryToggleButton").press();
    EXPECT_TRUE(panel.is_visible());
    panel.close(); // the back button does the same
    // Closing the panel in this way doesn't count as the player's wish, so it is open again on the
    // next table. The CloseButton pressed further down does count.
    open();
    EXPECT_TRUE(part<HistoryPanel>("HistoryPanel").is_visible());
    hold({390, 844});
    open();
    EXPECT_FALSE(part<HistoryPanel>("HistoryPanel").is_visible()) << "the panel would cover the board";
    hold({1280, 720});
    open();
    part<HistoryPanel>("HistoryPanel").find<Button>("CloseButton")->press();
    open();
    EXPECT_FALSE(part<HistoryPanel>("HistoryPanel").is_visible());
}

TEST_F(History, CoversOnlyHalfOfASharedTablet)
{
    seat(4);
    hold({768, 1024});
    open();
    part<Button>("HistoryToggleButton").press();
    step(60);
    const Rect board = match->camera().board_rect_at_rest();
    // The panel must begin to the right of 40 % of the board's width, which leaves the part before
    // it free.
    EXPECT_GT(part<HistoryPanel>("HistoryPanel").interface_rect().position.x, board.position.x + 0.4f * board.size.x);
}

TEST_F(History, IsAboveTheSpectatorsButton)
{
    setup->spectating = true;
    for (const Vec2 upright : {Vec2{390, 844}, {768, 1024}}) {
        hold(upright);
        open();
        part<Button>("HistoryToggleButton").press();
        step(2);
        const auto& panel = part<HistoryPanel>("HistoryPanel");
        ASSERT_TRUE(panel.is_visible());
        // A tap goes to whatever is on top at this place, whereas press() would reach the button
        // even if another control covered it.
        tap(panel.find<Button>("CloseButton")->interface_rect().center());
        EXPECT_FALSE(panel.is_visible()) << upright.x;
    }
}
