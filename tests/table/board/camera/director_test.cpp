/*
 * Checks when the camera leaves its resting place by itself and which view it rests in. The tests
 * open a match, cause an event or a move, let time pass and compare the position of the camera.
 * The last one changes settings instead and reads the base mode.
 */
#include "game/interface/settings/settings_manager.h"
#include "game/table/board/camera/camera_director.h"
#include "tests/table/board/hand/player.h"

using enum PawnState;

namespace {

struct Directed : Player {
    CameraRig& rig() const { return match->camera(); }
    Vec3 eye() const { return rig().camera().position(); }
    /// Returns true if the camera moves within that time. Then lets it return.
    bool moves(double length)
    {
        const Vec3 rest = eye();
        tree.run_for(length);
        const bool has_moved = eye() != rest;
        // Six seconds must bring the camera back to exactly the same position, so that the next
        // call starts from rest.
        tree.run_for(6);
        EXPECT_EQ(eye(), rest);
        return has_moved;
    }
};

}

TEST(Director, LeansTowardsABarrierUnlessThePlayerHasToChoose)
{
    Directed player;
    player.open({on_ring(0, 2), on_ring(1, 20), on_ring(4, 9)});
    player.tree.run_for(1);
    const ShownPawn barrier(player.pawn(4));
    service<GameEvents>().barrier_formed.emit(barrier, 0);
    EXPECT_TRUE(player.moves(0.3));
    // The same event is sent again, but now the player has dice to use, and a moving board would
    // make it harder to hit a pawn.
    player.roll(3, 4);
    ASSERT_TRUE(player.turns().can_local_player_select());
    service<GameEvents>().barrier_formed.emit(barrier, 0);
    EXPECT_FALSE(player.moves(0.3));
}

TEST(Director, ShowsTheWinnerAtHome)
{
    Directed player;
    // Three pawns are already at 56, and the last one needs exactly the 3 to get there from 53,
    // which wins the match.
    player.open({{0, -1, FINI, 56}, {1, -1, FINI, 56}, {2, -1, FINI, 56}, {3, -1, HOME_LANE, 53}});
    player.roll(3, 1);
    player.turns().play_pawn_to_landing(3, FINI, 56);
    player.wait();
    player.tree.run_for(1);
    EXPECT_LT(glm::distance(player.eye(), player.figure(0).position()), 3.6f);
    player.tree.run_for(6);
    EXPECT_GT(glm::distance(player.eye(), player.figure(0).position()), 5);
}

TEST(Director, TheViewFollowsTheSettings)
{
    Directed player;
    auto& settings = player.tree.start_service<SettingsManager>();
    settings.reduce_motion_enabled = true;
    player.setup->mode = GameSetup::LOCAL;
    player.open();
    EXPECT_EQ(player.rig().get_base_mode(), CameraRig::MULTI_ORTHO);
    settings.board_view_mode = SettingsManager::IMMERSIVE;
    EXPECT_EQ(player.rig().get_base_mode(), CameraRig::SOLO_PERSPECTIVE);
    // Toggling departs from the setting for the moment; restoring goes back to what the setting
    // says, here the perspective view.
    auto& director = *player.match->find<CameraDirector>("CameraDirector");
    director.toggle_view();
    EXPECT_EQ(player.rig().get_base_mode(), CameraRig::MULTI_ORTHO);
    director.restore_game_view();
    EXPECT_EQ(player.rig().get_base_mode(), CameraRig::SOLO_PERSPECTIVE);
}
