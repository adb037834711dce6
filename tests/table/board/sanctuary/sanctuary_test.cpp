/*
 * Checks when a seat's four finished pawns are celebrated, and that an undo takes the celebration
 * back. Two tests play real turns and undo them. The last one changes the board's data by hand and
 * shows the moves one by one, to separate what the match has decided from what the players have
 * seen.
 */
#include "game/table/board/sanctuary/sanctuary_controller.h"
#include "tests/table/board/hand/player.h"

TEST(Sanctuary, CelebratesASeatOnceUnlessTheLastMoveIsUndone)
{
    constexpr PawnState HOME = PawnState::FINI;
    Player player;
    player.turns().preferences.validate_moves_enabled = true;
    // The 2 takes pawn 0 from 54 to 56. The 5 would go beyond 56, which leaves a single possible
    // move.
    player.open({{0, -1, PawnState::HOME_LANE, 54}, {1, -1, HOME, 56}, {2, -1, HOME, 56}, {3, -1, HOME, 56}});
    Seats completed;
    Object listener;
    service<GameEvents>().sanctuary_completed.connect(&listener, [&](int seat) { completed.add(seat); });

    player.roll(2, 5);
    EXPECT_EQ(completed, Seats{0}) << "the only possible move is played automatically";
    ASSERT_TRUE(player.turns().undo_last_move());
    player.wait();
    EXPECT_EQ(player.figure(0).position(), player.cell(54));
    // After the undo the move is made by hand, by choosing the pawn and then its die. The seat is
    // celebrated a second time, since the undo has cleared the first.
    player.turns().set_active_pawn(0);
    player.turns().tap_die(player.turns().dice_pool()[0].id);
    player.wait();
    EXPECT_EQ(completed, (Seats{0, 0}));
    player.tree.run_for(2);
    EXPECT_EQ(player.figure(0).mesh_root.position(), Vec3(0)) << "all pawns stand still again";
}

TEST(Sanctuary, AnUndonePawnStopsDancing)
{
    constexpr PawnState HOME = PawnState::FINI;
    Player player;
    player.turns().preferences.validate_moves_enabled = true;
    player.open({on_ring(0, 50), {1, -1, HOME, 56}, {2, -1, HOME, 56}, {3, -1, HOME, 56}});
    const Vec3 facing = player.figure(0).facing_direction();
    player.roll(5, 1);
    // Both dice are used: 50 + 5 + 1 = 56.
    player.turns().play_pawn_to_landing(0, HOME, 56);
    player.wait();
    ASSERT_TRUE(player.figure(0).is_arriving);
    // The undo comes in the middle of the dance, so the offset of the mesh must be cleared at
    // once, while the pawn may take up to a second to turn back.
    ASSERT_TRUE(player.turns().undo_moves_from(0));
    player.wait();
    EXPECT_EQ(player.figure(0).mesh_root.position(), Vec3(0));
    player.tree.run_for(1);
    EXPECT_LT(glm::distance(player.figure(0).facing_direction(), facing), 0.01f);
}

TEST(Sanctuary, WaitsForPawnsThatAreStillMoving)
{
    constexpr PawnState HOME = PawnState::FINI;
    constexpr PawnState LANE = PawnState::HOME_LANE;
    Player player;
    player.open({{0, -1, LANE, 54}, {1, -1, LANE, 55}, {2, -1, HOME, 56}, {3, -1, HOME, 56}});
    auto& events = service<GameEvents>();
    const auto& sanctuary = *player.match->find<SanctuaryController>("SanctuaryController");
    int completed = 0;
    Object listener;
    events.sanctuary_completed.connect(&listener, [&] { completed++; });
    // The match has already decided both moves when the board shows the first.
    for (const int id : {0, 1})
        *player.board().get_pawn_by_id(id) = {id, 0, HOME, 56};
    for (const int id : {0, 1}) {
        EXPECT_EQ(completed, 0);
        // Slots follow the pawns that were shown to arrive: 0 is free first, then 1, and finally
        // -1 when none is left. The board's data has all four pawns at 56 from the start.
        EXPECT_EQ(sanctuary.get_next_available_slot(0), id);
        const ShownPawn pawn(player.pawn(id));
        player.pawns().move_pawn_visual({pawn, LANE, 54 + id});
        player.tree.run_for(2);
        // The move was shown directly, so the test itself reports the arrival that the sanctuary
        // waits for.
        events.pawn_finished.emit(pawn);
    }
    EXPECT_EQ(completed, 1);
    EXPECT_EQ(sanctuary.get_next_available_slot(0), -1);
}
