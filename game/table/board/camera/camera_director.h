#pragma once
#include "game/table/board/board_manager.h"
#include "game/table/board/camera/camera_rig.h"

/// Chooses how a match is seen: as the player wishes, else from above when several people share the device. Shows a new
/// barrier and the winner from near by.
class CameraDirector : public Node {
public:
    void setup(CameraRig& rig, BoardManager& board_manager);

    // Another view than that of the match, for a while
    void toggle_view();
    void set_view(CameraRig::BaseMode mode);
    void restore_game_view() { set_view(_mode_for_game); }

    void play_special(Vec3 focus, double hold = 1.6, ShotStyle style = ShotStyle::HERO_ARC);

private:
    void _choose_view();
    void _play(const CameraShot& shot);
    void _show_winner(const Seats& ranking);
    void _show_barrier(const Pawn& pawn);

    Weak<CameraRig> _rig;
    Weak<BoardManager> _board_manager;
    CameraRig::BaseMode _mode_for_game = CameraRig::SOLO_PERSPECTIVE;
};
