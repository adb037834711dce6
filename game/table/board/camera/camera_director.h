#pragma once
#include "game/table/board/board_manager.h"
#include "game/table/board/camera/camera_rig.h"

/// Chooses how a match is seen: by the player's setting or, if that is automatic, from above when only people play, on
/// one device. Plays close-ups of new barriers and of the winner.
class CameraDirector : public Node {
public:
    void setup(CameraRig& rig, BoardManager& board_manager);

    // Temporary change of the view
    void toggle_view();
    void set_view(CameraRig::BaseMode mode);
    void restore_game_view() { set_view(_mode_for_game); }

    /// Plays a close-up of a point in the world, and stays there for `hold` seconds.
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
