/*
 * Checks what the arsenal board view shows while a match runs beneath it. Most tests change the
 * session directly, announce the state and then announce an event, because the view treats the two
 * differently: the state tells it what exists, while the event tells it when a change may be seen.
 * An object that has left the session therefore stays on the board until its event arrives or a
 * timeout passes. Time moves only when a test runs or steps the tree.
 */
#include "game/table/arsenal/board/pawn_marks.h"
#include "tests/table/arsenal/board/arsenal_on_board.h"
#include <set>

// Both boxes are taken in the session, but only box 6 gets an event. Box 19 still shows its gift
// after 1 second and has lost it after 1 + 3.2 = 4.2 seconds, so the timeout must fall between the
// two.
TEST(ArsenalBoardView, ABoxOpensWithItsEventOrAfterATimeout)
{
    ArsenalOnBoard table;
    ASSERT_TRUE(table.shows_gift(6) && table.shows_gift(19));
    table.session->objects.take_box(6, 4);
    table.session->objects.take_box(19, 4);
    table.announce_state();
    table.tree.run_for(1);
    EXPECT_TRUE(table.shows_gift(6)) << "the pawn is still moving";
    table.announce({{"type", "box_taken"}, {"ring_index", 6}, {"seat", 0}});
    EXPECT_FALSE(table.shows_gift(6));
    EXPECT_TRUE(table.shows_gift(19));
    table.tree.run_for(3.2);
    EXPECT_FALSE(table.shows_gift(19)) << "the box disappears even without an event";
    // Refilled boxes need no event: the gifts must be back as soon as the state is announced,
    // before another frame runs.
    table.session->objects.setup_boxes({6, 19, 32, 45});
    table.announce_state();
    EXPECT_TRUE(table.shows_gift(6) && table.shows_gift(19));
}

TEST(ArsenalBoardView, HidesMinesOfTheComputerUntilTheyExplode)
{
    ArsenalOnBoard table;
    // Seat 0 is the person here, since the table is opened with one human seat, so owner 1 is a
    // computer player.
    table.session->objects.add_mine(0, 2, 8);
    table.session->objects.add_mine(1, 15, 8);
    table.announce_state();
    EXPECT_TRUE(table.shows("Mine2"));
    EXPECT_FALSE(table.shows("Mine15")) << "mines of computer players are hidden";
    // The mine leaves the session without ever having had a figure on the board, so the explosion
    // has to come from the event alone.
    table.session->objects.remove_mine(1, 15);
    table.announce_state();
    table.announce({{"type", "mine_triggered"}, {"ring_index", 15}, {"owner", 1}, {"blocked", false}});
    EXPECT_TRUE(table.shows("Explosion")) << "the mine was hidden before";
}

TEST(ArsenalBoardView, ShowsOnlyThePlayersOwnMines)
{
    ArsenalOnBoard table(2, GameSetup::LOCAL);
    // The test doesn't assume who begins. With the two people in seats 0 and 1, 1 - on_turn is the
    // other one: 0 gives 1, and 1 gives 0.
    const int on_turn = table.turns().active_player();
    table.session->objects.add_mine(on_turn, 2, 8);
    table.session->objects.add_mine(1 - on_turn, 15, 8);
    table.announce_state();
    EXPECT_TRUE(table.shows("Mine2"));
    EXPECT_FALSE(table.shows("Mine15"));
}

TEST(ArsenalBoardView, AMineStaysVisibleUntilItsEvent)
{
    ArsenalOnBoard table;
    // Two mines share cell 2, and a figure's name holds the cell but not the owner. The mine of
    // owner 1 stays in the session throughout, so the view must tell the owners apart to remove
    // the visible one at its event.
    table.session->objects.add_mine(1, 2, 8); // hidden
    table.session->objects.add_mine(0, 2, 8);
    table.announce_state();
    table.session->objects.remove_mine(0, 2);
    table.announce_state();
    table.tree.run_for(3);
    EXPECT_TRUE(table.shows("Mine2"));
    table.announce({{"type", "mine_expired"}, {"ring_index", 2}, {"owner", 0}});
    table.tree.run_for(0.5);
    EXPECT_FALSE(table.shows("Mine2"));
}

TEST(ArsenalBoardView, DropsANewMineWhereAnOldOneWas)
{
    // The second round reuses the name "Mine2", so it fails if the figure of the first round
    // blocks or replaces the new one.
    ArsenalOnBoard table;
    for (int i = 0; i < 2; i++) {
        table.session->objects.add_mine(0, 2, 8);
        table.announce_state();
        // No time has passed since the announcement, so a new mine must start its drop above the
        // board. A leftover figure lying on the cell would be too low.
        EXPECT_GT(table.view->find<ShownMine>("Mine2")->body.position().y, 0.5f);
        table.tree.run_for(1);
        table.session->objects.remove_mine(0, 2);
        table.announce_state();
        table.announce({{"type", "mine_expired"}, {"ring_index", 2}, {"owner", 0}});
        // Gives the expired mine time to go before the next round looks up the same name.
        table.tree.run_for(1);
    }
}

TEST(ArsenalBoardView, PawnsKeepTheirMarksWhenRebuilt)
{
    ArsenalOnBoard table;
    table.session->pawn_effects.add_shield(0, 0, 0);
    table.session->pawn_effects.add_reverse(0, 0, 0);
    table.announce_state();
    EXPECT_TRUE(table.has_mark(0, ShieldMark::NAME) && table.has_mark(0, ReverseMark::NAME));
    // Marks hang in the socket of a pawn's figure, so setting up the pawns again loses them. The
    // next state announcement has to put them back from the session's effects.
    table.pawns().setup(table.board().all_pawns);
    table.announce_state();
    EXPECT_TRUE(table.has_mark(0, ShieldMark::NAME) && table.has_mark(0, ReverseMark::NAME));
    // The session drops the shield at once, but the mark waits for the event. The reverse mark
    // must survive both steps.
    table.session->pawn_effects.absorb(0);
    table.announce_state();
    EXPECT_TRUE(table.has_mark(0, ShieldMark::NAME)) << "the shield is shown until the hit";
    table.announce({{"type", "shield_absorbed"}, {"pawn_id", 0}, {"source", "mine"}});
    EXPECT_FALSE(table.has_mark(0, ShieldMark::NAME));
    EXPECT_TRUE(table.has_mark(0, ReverseMark::NAME));
}

// One ghost is shown at a time: asking for a shield removes the mine's ghost, and asking for an
// item without a preview returns false and clears the last one too. The number is a ring cell for
// the mine but a pawn for the shield.
TEST(ArsenalBoardView, PreviewsOnlyMinesAndShields)
{
    ArsenalOnBoard table;
    EXPECT_TRUE(table.view->show_ghost("mine", 9));
    EXPECT_TRUE(table.shows("MineGhost"));
    EXPECT_TRUE(table.view->show_ghost("shield", 0));
    EXPECT_FALSE(table.shows("MineGhost"));
    EXPECT_TRUE(table.has_mark(0, ShieldMark::PREVIEW));
    EXPECT_FALSE(table.view->show_ghost("turbo", 0));
    EXPECT_FALSE(table.view->has_ghost() || table.has_mark(0, ShieldMark::PREVIEW));
}

TEST(ArsenalBoardView, KnowsThePositionsOfCells)
{
    ArsenalOnBoard table;
    // Indices wrap in both directions on the ring of 52 cells, so -1 means cell 51 and 52 means
    // cell 0.
    EXPECT_EQ(table.view->ring_world_position(-1), table.view->ring_world_position(51));
    EXPECT_EQ(table.view->ring_world_position(52), table.view->ring_world_position(0));
    const auto corners = table.view->ring_cell_corners(0);
    ASSERT_EQ(corners.size(), 4);
    // Corners 0 and 1 must share an edge. If the order of the corners changed so that they were
    // diagonal, the distance would be about 1.41 times the pitch.
    EXPECT_FLOAT_EQ(glm::distance(corners[0], corners[1]), table.view->cell_pitch_world());
}

TEST(ArsenalBoardView, NeedsNoFramesWhileNobodyPlays)
{
    ArsenalOnBoard table;
    table.session->objects.add_device(ItemId::PORTAILS, 0, {4, 10}, 8);
    table.session->objects.add_mine(0, 2, 8);
    table.announce_state();
    EXPECT_FALSE(table.view->is_resting());
    // Long enough for the new objects to settle; after that the tree may wait between frames,
    // which a positive idle time shows.
    table.tree.run_for(30);
    EXPECT_TRUE(table.view->is_resting());
    EXPECT_GT(table.tree.idle_time(), 0);
    table.tree.input().push({.kind = InputEvent::Kind::KEY_DOWN});
    // A step of zero seconds handles the key without letting time pass, so it is the input that
    // wakes the view.
    table.tree.step(0);
    EXPECT_FALSE(table.view->is_resting());
}

/// Whenever the board has caught up with a match of computer players, it must show exactly the objects of the match.
TEST(ArsenalBoardView, ShowsTheObjectsOfWholeMatches)
{
    for (int seed = 1; seed <= 4; seed++) {
        ArsenalOnBoard table(0, GameSetup::VS_COMPUTER, seed);
        bool is_over = false;
        service<GameEvents>().game_over.connect(table.view, [&] { is_over = true; });
        int checks = 0;
        // The limit of 100,000 steps of 0.05 seconds, or 5,000 simulated seconds, ends a match
        // that never finishes.
        for (int step = 0; !is_over && step < 100'000; step++) {
            table.tree.step(0.05);
            // While events are still being presented the view lags behind the session on purpose,
            // so comparing them would fail.
            if (table.turns().is_presenting() || is_over)
                continue;
            checks++;
            // Sets make the comparison independent of the order in which the session and the view
            // keep their devices.
            std::set<std::string> held, shown;
            for (const auto& device : table.session->objects.devices)
                held.insert(DeviceFigure::device_key(device.kind, device.owner, device.cells));
            for (const auto& [key, device] : table.view->devices().devices())
                shown.insert(key);
            ASSERT_EQ(held, shown);
            for (const auto& box : table.session->objects.boxes)
                ASSERT_EQ(table.shows_gift(box.ring_index), box.available) << box.ring_index;
            for (const Pawn& pawn : table.board().all_pawns) {
                const auto& effects = table.session->pawn_effects;
                ASSERT_EQ(table.has_mark(pawn.id, ShieldMark::NAME), effects.has_shield(pawn.id)) << pawn.id;
                ASSERT_EQ(table.has_mark(pawn.id, ReverseMark::NAME), effects.is_reversed(pawn.id)) << pawn.id;
                ASSERT_EQ(table.has_mark(pawn.id, FrostMark::NAME), effects.is_frozen(pawn.id)) << pawn.id;
            }
        }
        EXPECT_TRUE(is_over);
        // Guards against a match that passes because the comparisons above hardly ever ran.
        EXPECT_GT(checks, 100);
        table.tree.run_for(5);
        // An effect that failed to remove itself would pile up over a whole match and push the
        // number of children past this limit.
        EXPECT_LE(table.view->child_count(), 5) << "only boxes and devices are left, and all effects have ended";
    }
}
