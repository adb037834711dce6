#pragma once

/// How the camera frames the board, responds to gestures, and shakes. Lengths are in world units, times in seconds,
/// speeds per second, and `fov` in degrees. A damping is the rate at which a movement slows down: the higher, the
/// sooner it ends.
struct CameraTuning {
    bool expects_bars = false; ///< leave room for a match's usual bars until the panels report their sizes

    // The view from a seat's side
    float min_distance = 2.4f;
    float max_distance = 16;
    float default_distance = 4; ///< the camera stands at least this far away
    float fov = 32;
    float focus_height_offset = 0; ///< above the board's middle
    bool board_fit_enabled = true;
    float board_extent = 3; ///< length of the board's side
    float board_frame = 0.14f; ///< width of the frame around the board
    float board_foot = 0.12f; ///< height of the board's foot
    float pawn_height = 0.22f;
    float dice_reach = 2.16f; ///< from the board's middle to the far side of the dice around it
    float board_fit_margin = 1.05f; ///< factor for the margin around all of this
    float board_fit_fov_share = 0; ///< how much of an oversized board is fitted by a wider lens; the rest by distance
    float focus_lerp_speed = 2.5f; ///< of the turn towards a seat

    // The view from above
    bool orthographic_mode = false; ///< start with this view
    float orthographic_tilt_deg = 10; ///< 0 looks straight down
    float orthographic_tilt_yaw_deg = 0; ///< where the tilted camera stands: 0 is the near side
    float orthographic_height = 14; ///< distance from the board, which doesn't change its size in the picture
    float orthographic_fit_margin = 1.04f; ///< factor for the margin around the board
    float orthographic_safe_zone = 0.18f; ///< share of the shorter side that is kept free if no insets are set
    float orthographic_min_gutter = 0.08f; ///< least inset, as a share of the shorter side
    float orthographic_frame_scale = 1.08f; ///< room for the board's frame

    // Turning and zooming the view from the side
    float sensitivity = 0.005f; ///< radians per unit of the finger's movement
    float zoom_step = 0.4f; ///< per notch of the wheel
    float pinch_zoom_sensitivity = 0.01f; ///< per unit by which the fingers spread
    float min_pitch_deg = 12;
    bool orbit_inertia_enabled = true;
    float orbit_inertia_damping = 4;
    float orbit_inertia_max_speed_deg = 720;
    float orbit_inertia_min_speed_deg = 45; ///< after a slower swipe, the view stops at once
    bool idle_drift_enabled = true;
    float idle_drift_delay = 8; ///< after the player's last input
    float idle_drift_speed_deg = 3;
    float idle_drift_ease_in = 3; ///< until the drift reaches its full speed

    // Moving and zooming the view from above
    bool orthographic_adjust_enabled = true;
    float orthographic_zoom_min = 0.78f; ///< factor for the visible area's width, so that less is closer
    float orthographic_zoom_max = 1.22f;
    float orthographic_zoom_step = 0.06f; ///< per notch of the wheel
    float orthographic_pinch_zoom_sensitivity = 0.0016f; ///< per unit by which the fingers spread
    float orthographic_pan_max = 1.4f; ///< from the board's middle
    float orthographic_pan_recenter_time = 0.45f;
    float orthographic_pan_sensitivity = 0.6f; ///< at 1, the board moves as far as the finger
    float orthographic_pan_follow_speed = 10;
    float orthographic_pan_glide_damping = 6;
    float orthographic_pan_glide_max_speed = 3;
    float orthographic_pan_glide_min_speed = 0.5f; ///< after a slower swipe, the view stops at once

    // The close-up of a capture; see CameraShot
    bool capture_shot_enabled = true;
    float capture_shot_distance = 2.8f;
    float capture_shot_pitch_deg = 26;
    float capture_shot_yaw_offset_deg = 38;
    float capture_shot_height = 0.35f;
    float capture_shot_fov = 22;
    float capture_shot_orbit_speed_deg = 14;
    float capture_shot_ortho_size = 2.1f;
    double capture_shot_blend_in = 0.12;
    double capture_shot_blend_out = 0.18;

    // Shaking. The trauma is from 0 to 1
    float shake_trauma_per_capture = 0.6f;
    float shake_decay = 1.2f; ///< trauma that fades each second
    float shake_power = 2; ///< exponent that turns the trauma into the strength of the shaking
    float shake_position_amplitude = 0.12f;
    float shake_rotation_amplitude_deg = 1.2f;
    float shake_frequency = 12;
};
