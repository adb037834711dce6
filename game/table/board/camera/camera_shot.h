#pragma once
#include "game/table/board/camera/camera_pose.h"
#include <string>

/// Where a close-up is taken from.
enum class ShotStyle {
    ORBIT_BEHIND, ///< from behind the pawn
    TOP_PUSH_IN, ///< from where the board is seen anyway
    PULL_BACK_WIDE, ///< the same, turning a little
    HERO_ARC, ///< the same, turning around it
};

/// A close-up of something on the board, as asked of the camera rig. Lengths are in the world's units.
struct CameraShot {
    std::string owner = "director"; ///< who may end it
    int priority = 10;
    std::optional<Vec3> focus; ///< none: the middle of the board
    ShotStyle style = ShotStyle::TOP_PUSH_IN;
    Vec3 facing{0}; ///< where the pawn looks
    float distance = 3.2f;
    float pitch_deg = 60;
    float yaw_offset_deg = 0;
    float fov = 42;
    float height = 0.3f; ///< of what is looked at, above the focus
    float orbit_speed_deg = 0;
    bool perspective = true; ///< false: where the board is seen from above it still is, `ortho_size` of it
    float ortho_size = 2.3f;
    float share = 1; ///< of the way there; less is a mere lean towards it
    double blend_in = 0.35;
    double hold = 1.4; ///< 0: until its owner ends it
    double blend_out = 0.6;
};
