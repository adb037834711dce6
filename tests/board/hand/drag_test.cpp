/*
 * Drags a pawn on a phone and a desktop screen and checks that letting go over a reachable cell
 * plays that move.
 */
#include "tests/board/hand/player.h"

TEST(Drag, PlaysWhatItDropsAPawnOn)
{
    for (const Vec2 screen : {PHONE, DESKTOP}) {
        Player player(screen);
        player.open({on_ring(0, 10), on_ring(1, 30)});
        player.roll(2, 3);
        // From progress 10, the dice 2 and 3 offer 12, 13 and 15.
        player.pull(player.screen_of(0), player.grip_for(player.cell(15)));
        EXPECT_EQ(player.drag().get_gesture(), PawnDragController::DRAGGING);
        ASSERT_EQ(player.drag().get_destinations().size(), 3u);
        ASSERT_GE(player.drag().get_target_index(), 0);
        EXPECT_EQ(player.drag().get_destinations()[std::size_t(player.drag().get_target_index())].new_progress, 15);
        player.touch(Player::Kind::RELEASE, player.grip_for(player.cell(15)));
        EXPECT_EQ(player.pawn(0).progress, 15);
    }
}
