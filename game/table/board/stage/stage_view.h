#pragma once
#include "game/table/board/camera/camera_pose.h"

/// From where the board is seen behind a menu: it glides to each new wish, and turns slowly when it is there.
class StageView {
public:
    enum Pose {
        HOME,
        SETUP, ///< from higher up and darkened: the settings before it count
        LAUNCH, ///< from where a match is about to begin
    };
    static constexpr float FOV = 32;
    static constexpr float FIT_RADIUS = 2.27f; ///< of the board's rounded corners
    static constexpr double GLIDE_RATE = 3.5;
    static constexpr float BREATH_AMPLITUDE = 0.012f;
    static constexpr double BREATH_PERIOD = 9;
    static constexpr float LAUNCH_YAW = 0;

    // What is wished for
    Pose pose = HOME;
    Rect focus; ///< the part of the picture that is free for the board; all of it when empty
    bool is_calm = false; ///< the player wants nothing to turn or breathe

    /// The next step goes there at once.
    void snap() { _snaps = true; }
    void advance(double seconds, Vec2 view);
    /// It is still on its way; else only the slow turning is left.
    bool is_gliding() const { return _is_gliding; }
    /// How fast the board's corners move through the picture while it only turns.
    float turning_speed() const { return _orbit * _reach; }

    CameraPose camera() const;
    /// How much is seen of the shade along the upper and lower edge, and of that over all.
    float veil() const { return _now.veil; }
    float dim() const { return _now.dim; }

    /// The distance at which the turning board just fits into a part of the view, seen from that many radians above.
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
    float _orbit = 0; ///< radians a second
    float _yaw = 0.61f;
    double _breath = 0;
    float _reach = 0; ///< from the board's middle to its corners, in the picture
    bool _snaps = true;
    bool _is_gliding = true;
};
