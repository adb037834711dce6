#pragma once
#include "game/table/board/camera/camera_pose.h"

/// The camera for the board behind a menu. It glides to each new target, and then turns slowly around the board.
class StageView {
public:
    enum Pose {
        HOME,
        SETUP, ///< from higher up and darkened, because the settings in front matter more
        LAUNCH, ///< the view with which a match begins
    };
    static constexpr float FOV = 32;
    static constexpr float FIT_RADIUS = 2.27f; ///< from the middle to the board's rounded corners
    static constexpr double GLIDE_RATE = 3.5;
    static constexpr float BREATH_AMPLITUDE = 0.012f;
    static constexpr double BREATH_PERIOD = 9;
    static constexpr float LAUNCH_YAW = 0;

    // Target
    Pose pose = HOME;
    Rect focus_rect; ///< the part of the picture that is free for the board; all of it if empty
    bool is_calm = false; ///< nothing turns or breathes

    /// Makes the next step jump to the target.
    void snap() { _snap_next = true; }
    void advance(double seconds, Vec2 view);
    /// True until the camera has reached its target. After that it only turns slowly.
    bool is_gliding() const { return _is_gliding; }
    /// Returns how fast the board's corners move while the camera only turns, in units of the picture per second.
    float turning_speed() const { return _orbit_speed * _reach; }

    CameraPose camera() const;
    /// Strength, from 0 to 1, of the shade along the upper and lower edge, and of the shade over the whole picture.
    float veil() const { return _now.veil; }
    float dim() const { return _now.dim; }

    /// Returns the distance at which the turning board just fits into a part of the view. `pitch` is in radians.
    static float fit_distance(Vec2 part, Vec2 view, float pitch);

private:
    struct Framing {
        float pitch = 0, distance = 8;
        Vec2 shift{0};
        float veil = 0, dim = 0;
    };
    Framing _wish(Vec2 view) const;
    void _turn(double seconds, float share);

    Framing _now;
    float _orbit_speed = 0; ///< radians a second
    float _yaw = 0.61f;
    double _breath_time = 0;
    float _reach = 0; ///< from the board's middle to its corners, in the picture
    bool _snap_next = true;
    bool _is_gliding = true;
};
