#pragma once
#include "game/table/board/camera/camera_shot.h"

/// Moves the camera smoothly from an earlier pose to the current one.
class CameraGlide {
public:
    /// Stays at `from` for `delay` seconds before the movement begins.
    void begin(const CameraPose& from, double length, Curve curve, double delay = 0);
    void stop() { _length = 0; }
    bool is_running() const { return _time < _length; }
    void advance(double seconds) { _time += seconds; }
    void apply(CameraPose& pose, float aspect) const;

private:
    CameraPose _from;
    double _time = 0;
    double _length = 0;
    Curve _curve = LINEAR;
};

/// The close-up that the camera shows, one at a time. The movements to it and back both start from what is currently
/// visible.
class ShotSlot {
public:
    double motion_speed = 1; ///< the match's speed factor, which players can raise

    /// Returns false if a more important close-up is already visible.
    bool play(CameraShot shot);
    /// Ends the close-up if it belongs to `owner`, or any close-up if `owner` is empty.
    void end(std::string_view owner, double blend_out);
    void clear();
    bool is_free() const { return !_shot; }

    /// Returns false once there is no close-up left.
    bool advance(double seconds);
    /// `pose` is that of the plain view, and becomes that of the close-up.
    void apply(CameraPose& pose, Vec3 board, float aspect);

private:
    CameraPose _framed(const CameraPose& view, Vec3 board) const;

    std::optional<CameraShot> _shot;
    bool _is_leaving = false;
    double _age = 0;
    float _orbit = 0; ///< how far the camera has turned, in radians
    CameraGlide _glide;
    CameraPose _seen; ///< the pose that was visible last
};
