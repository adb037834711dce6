/*
 * Plays out single moments in the life of a pawn and checks the events that are sent as well as
 * the figures that result. Each test opens a position from a list of pawns. Some then go through
 * the turn rules with a roll, a chosen landing or an undo, while others call the PawnController
 * directly to reach cases that depend on exact timing. Time passes as the tree is stepped, so a
 * figure's place, size and visibility are compared before and after a known number of seconds.
 */
#include "tests/table/board/hand/player.h"

using enum PawnState;

// Seat 0's progress 7 is the same cell as seat 2's progress 33, so 2 + 3 from progress 2 takes
// pawn 0 onto pawn 9. That is why five steps are heard and the impact comes after the last of
// them.
TEST(PawnController, ShowsACaptureUntilTheHostageIsInPrison)
{
    Player player;
    player.open({{0, -1, RING, 2}, {9, -1, RING, 33}});
    std::string heard;
    Object listener;
    auto& events = service<GameEvents>();
    events.pawn_step.connect(&listener, [&](const Pawn& pawn) { heard += "step " + std::to_string(pawn.id) + "\n"; });
    events.capture_impact.connect(&listener, [&](const Pawn& victim, const Pawn& captor) {
        heard += "impact " + std::to_string(victim.id) + " by " + std::to_string(captor.id) + "\n";
        EXPECT_LT(player.figure(9).mesh_root.position().y, 0) << "the victim must have sunk by then";
    });
    player.roll(2, 3);
    EXPECT_EQ(heard, "step 0\nstep 0\nstep 0\nstep 0\nstep 0\nimpact 9 by 0\n");
    EXPECT_TRUE(player.figure(0).find("CaptureLockIcon"));

    player.tree.run_for(0.6);
    EXPECT_TRUE(player.figure(9).mesh_root.is_visible());
    // The arguments are the captor's seat, the slot and the number of hostages: slot 0 of 1 at
    // seat 0. A single hostage keeps its full size.
    EXPECT_EQ(player.figure(9).position(), player.board().capture_position(0, 0, 1));
    EXPECT_EQ(player.figure(9).size(), 1);
}

// Progress 51 + 5 = 56 brings in the fourth pawn, and the three that were already home join the
// dance.
TEST(PawnController, FinishedPawnsDance)
{
    Player player;
    player.open({{0, -1, HOME_LANE, 51}, {1, -1, FINI, 56}, {2, -1, FINI, 56}, {3, -1, FINI, 56}});
    int completed = 0;
    Object listener;
    // Adding 1 + seat tells apart all outcomes that matter: one event for seat 0 gives 1, while a
    // repeated event or another seat gives more.
    service<GameEvents>().sanctuary_completed.connect(&listener, [&](int seat) { completed += 1 + seat; });
    player.roll(2, 3);
    EXPECT_EQ(completed, 1);
    EXPECT_TRUE(player.figure(3).is_arriving);
    player.tree.run_for(1.1);
    for (int id = 0; id < 4; id++) {
        EXPECT_FALSE(player.figure(id).is_arriving);
        EXPECT_EQ(player.figure(id).position(), player.board().cell_world_position(*player.board().get_pawn_by_id(id)));
        // The dance moves the mesh root inside the figure, so the offset must be exactly zero
        // again at the end.
        EXPECT_EQ(player.figure(id).mesh_root.position(), Vec3(0));
    }
}

TEST(PawnController, UndoesACapture)
{
    Player player;
    player.turns().preferences.validate_moves_enabled = true;
    player.open({{0, -1, RING, 2}, {9, -1, RING, 33}});
    const Vec3 victim_place = player.figure(9).position();
    const Vec3 place = player.figure(0).position();
    player.roll(2, 3);
    ASSERT_EQ(player.pawn(9).state, CAPTURED);
    // The loop doesn't depend on how many moves the roll was split into. Waiting after each undo
    // lets the board show it before the next one begins.
    while (player.turns().undo_last_move())
        player.wait();
    EXPECT_EQ(player.figure(0).position(), place);
    EXPECT_EQ(player.figure(9).position(), victim_place);
    EXPECT_TRUE(player.figure(9).mesh_root.is_visible());
    EXPECT_FALSE(player.figure(0).find("CaptureLockIcon"));
}

TEST(PawnController, APawnMovesAsideWithItsMarksWhenAnotherJoinsIt)
{
    Player player;
    player.open({on_ring(0, 4), on_ring(1, 9), on_ring(2, 40)});
    player.roll(5, 1);
    // Pawn 0 uses the 5 to go from 4 to 9, where pawn 1 stands alone.
    player.turns().play_pawn_to_landing(0, RING, 9);
    const PawnFigure& joined = player.figure(1);
    const Vec3 alone = joined.mesh_root.global_position();
    Vec3 before = alone;
    for (int i = 0; i < 90; i++) {
        player.tree.step(1.0 / 60);
        const Vec3 place = joined.mesh_root.global_position();
        // At 60 frames per second, 0.02 per frame allows at most 1.2 units per second, so a sudden
        // change of place fails here.
        EXPECT_LT(glm::distance(place, before), 0.02f) << "a jump in frame " << i;
        EXPECT_EQ(joined.socket.global_position(), place);
        EXPECT_EQ(joined.ground.global_position(), place);
        before = place;
    }
    // Without this, a pawn that never moved aside would pass all the checks in the loop.
    EXPECT_GT(glm::distance(before, alone), 0.03f);
}

/// Shows two moves without a pause, as after a slow connection.
static Task<> _show_moves(PawnController* pawns, PawnMotion first, PawnMotion second)
{
    co_await pawns->move_pawn_visual(first);
    co_await pawns->move_pawn_visual(second);
}

TEST(PawnController, APawnGrowsAgainIfTheOneThatItJoinedLeavesAtOnce)
{
    Player player;
    player.open({on_ring(0, 4), on_ring(1, 9)});
    const auto move = [](int pawn_id, int from, int to) {
        return PawnMotion{.pawn = ShownPawn({pawn_id, 0, RING, to}), .old_state = RING, .old_progress = from};
    };
    // Pawn 0 arrives at 9 and pawn 1 leaves for 14 directly afterwards, so the two share the cell
    // for hardly any time. Pawn 0 must still end at full size.
    const Task<> moves = _show_moves(&player.pawns(), move(0, 4, 9), move(1, 9, 14));
    player.tree.run_for(5);
    EXPECT_TRUE(moves.is_done());
    EXPECT_EQ(player.figure(0).size(), 1);
}

TEST(PawnController, APawnGrowsAgainIfAMineCapturesTheOneBesideIt)
{
    Player player;
    player.open({on_ring(0, 9), on_ring(1, 9)});
    // Two pawns in one cell are both shown smaller. Checking this first proves that the size of 1
    // below is the result of growing.
    EXPECT_LT(player.figure(0).size(), 1);
    const Task<> capture = player.pawns().capture_pawn_visual({held_by(2, 1), RING, 9, {}});
    player.tree.run_for(2);
    EXPECT_EQ(player.figure(0).size(), 1);
    EXPECT_EQ(player.figure(0).position(), player.cell(9));
}

TEST(PawnController, KnowsTheHeightOfPawnsNearAPoint)
{
    Player player;
    player.open({{0, -1, RING, 2}, {1, -1, RING, 3}});
    const PawnController& pawns = player.pawns();
    const Vec3 above = player.figure(0).global_position() + UP;
    constexpr float HALF_A_CELL = LudoBoardLayout::CELL_PITCH / 2;
    // If no pawn is found, the 0 makes the comparison below fail instead of reading an empty
    // value.
    const float alone = pawns.pawn_top_world_near(above, HALF_A_CELL).value_or(0);
    EXPECT_NEAR(alone, player.figure(0).global_position().y + player.figure(0).head_height(), 0.001f);
    pawns.get_pawn_mesh_root(1)->set_position({0, 0.1f, 0});
    // The wider radius also reaches pawn 1 in the next cell. It is raised by 0.1, and the highest
    // top counts, so the result grows by the same 0.1.
    EXPECT_NEAR(pawns.pawn_top_world_near(above, 3 * HALF_A_CELL).value_or(0), alone + 0.1f, 0.001f);
    // A pawn with a hidden mesh doesn't count for the height, but its socket stays shown.
    pawns.get_pawn_mesh_root(0)->hide();
    EXPECT_FALSE(pawns.pawn_top_world_near(above, HALF_A_CELL));
    EXPECT_TRUE(pawns.get_pawn_socket(0)->is_shown());
    // Pawn ids run from 0 to 15, and ids on either side of that range give null.
    EXPECT_FALSE(pawns.get_pawn_socket(16) || pawns.get_pawn_mesh_root(-1));
}

// A move shares half a second among its cells, but no hop is shorter than 0.12 seconds: 4 cells
// take 0.5 / 4 = 0.125 each, while 6 would take 0.083 and are held at 0.12.
TEST(PawnController, LongerMovesHaveFasterHops)
{
    const BoardTuning tuning;
    for (const auto& [cells, seconds] : {std::pair(1, 0.5), {2, 0.25}, {4, 0.125}, {6, 0.12}, {12, 0.12}})
        EXPECT_DOUBLE_EQ(PawnController::compute_segment_duration(tuning, cells), seconds) << cells;
}
