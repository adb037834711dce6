#pragma once
#include "game/table/board/camera/camera_pose.h"
#include <string>

/// Where a close-up is taken from.
enum class ShotStyle {
    ORBIT_BEHIND, ///< from behind the pawn
    TOP_PUSH_IN, ///< from the direction of the current view
    PULL_BACK_WIDE, ///< like TOP_PUSH_IN, turning slowly around the target
    HERO_ARC, ///< like TOP_PUSH_IN, turning around the target
};

/// A close-up of something on the board. Lengths are in world units, times in seconds, `fov` in degrees.
struct CameraShot {
    std::string owner = "director"; ///< name by which the close-up can be ended
    int priority = 10; ///< a close-up is only replaced by one of the same or a higher priority
    std::optional<Vec3> focus; ///< none: the middle of the board
    ShotStyle style = ShotStyle::TOP_PUSH_IN;
    Vec3 facing{0}; ///< direction in which the pawn looks, for ORBIT_BEHIND
    float distance = 3.2f;
    float pitch_deg = 60; ///< 0 is level with the target, 90 straight above it
    float yaw_offset_deg = 0; ///< turns the camera around the target, from where `style` places it
    float fov = 42;
    float height = 0.3f; ///< of the target, above the focus
    float orbit_speed_deg = 0; ///< per second
    bool perspective = true; ///< false keeps a view from above, and shows `ortho_size` of the board
    float ortho_size = 2.3f;
    float share = 1; ///< how far the camera goes; below 1 it only leans towards the close-up
    double blend_in = 0.35;
    double hold = 1.4; ///< 0: until it is ended by its owner
    double blend_out = 0.6;
};
