/*
 * Plays the last move of a match and follows the victory screen from its opening sequence to a
 * rematch, a still board and the line with mode and duration. The fixture opens the table one roll
 * before the end, and each test calls win() to get to the screen.
 */
#include "game/interface/navigation/open.h"
#include "game/ludo/match/save_manager.h"
#include "game/table/feedback/open.h"
#include "game/table/victory/open.h"
#include "game/table/victory/victory_screen.h"
#include "tests/table/hud/table.h"

using enum PawnState;

namespace {

/// One pawn of a person is just before the centre. The person's other pawns have finished.
struct LastMove : HudTable {
    LastMove()
    {
        open_navigation(tree);
        open_feedback(tree);
        open_victory(tree);
        open({{0, -1, HOME_LANE, 51}, {1, -1, FINI, 56}, {2, -1, FINI, 56}, {3, -1, FINI, 56}, {5, -1, RING, 20}});
    }
    // The pawn needs 2 + 3 to get from 51 to 56, which ends the match. The screen is looked up on
    // each call because opening a table again replaces it; the frame limit stops a match that
    // doesn't end.
    void win()
    {
        screen = match->interface_layer().find<VictoryScreen>("VictoryScreen");
        match->dice().set_forced_pair(2, 3);
        turns().request_roll();
        for (int frame = 0; frame < 1200 && !screen->is_shown(); frame++)
            step();
    }
    std::string mode_line() const { return screen->find<Label>("ModeDuration")->text(); }
    VictoryScreen* screen = nullptr;
};

}

TEST_F(LastMove, OneButtonStartsARematch)
{
    win();
    ASSERT_TRUE(screen->is_sequence_running());
    step(6);
    EXPECT_LT(tree.time_scale, 1);
    tap({195, 500});
    EXPECT_EQ(tree.time_scale, 1);
    tree.run_for(1);
    EXPECT_NE(service<WorldView>().update(), WorldView::Update::ALWAYS) << "the board is still";
    EXPECT_TRUE(screen->find<Control>("Place1")->find<Control>("VictoryPawn"));

    tap(screen->find<Control>("PrimaryCta")->center());
    // The weak pointer becomes empty when the old match is destroyed, which shows that the rematch
    // has a table of its own.
    const Weak<Node> former(match);
    tree.run_for(6);
    EXPECT_FALSE(former);
    EXPECT_EQ(service<WorldView>().update(), WorldView::Update::ALWAYS);
    EXPECT_EQ(turns().state(), TurnState::WAITING_FOR_ROLL);
    EXPECT_EQ(setup->mode, GameSetup::VS_COMPUTER);
    EXPECT_EQ(setup->player_count, 4);
    for (const Pawn& pawn : turns().board_manager()->all_pawns)
        EXPECT_EQ(pawn.state, MAISON);
}

TEST_F(LastMove, TheBoardBehindTheResultNeedsNoFrames)
{
    win();
    tree.run_for(40);
    EXPECT_GT(tree.idle_time(), 5);
}

TEST_F(LastMove, OnlyAMatchPlayedInOneGoHasADuration)
{
    auto& saves = service<SaveManager>();
    // Saved before the winning roll, so that win() works again after loading.
    ASSERT_TRUE(saves.save_game("soir", saves.current_game().value()));
    tree.run_for(61);
    win();
    EXPECT_TRUE(mode_line().starts_with("CONTRE L'ORDINATEUR · 1 MIN ")) << mode_line();

    ASSERT_TRUE(saves.queue_load("soir"));
    open();
    tree.run_for(61);
    win();
    EXPECT_EQ(mode_line(), "CONTRE L'ORDINATEUR");
}
