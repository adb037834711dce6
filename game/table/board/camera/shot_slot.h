#pragma once
#include "game/table/board/camera/camera_shot.h"

/// Leads the eye from what it saw to what it shall see.
class CameraGlide {
public:
    /// Stays there for `delay` seconds.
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

/// The close-up that the camera shows, one at a time. Each begins from what is seen, and so does the way back.
class ShotSlot {
public:
    double speed = 1; ///< that of the match, which players can raise

    /// False when the one that is shown is more important.
    bool play(CameraShot shot);
    /// `owner`: ends only that one's; empty ends any.
    void end(std::string_view owner, double blend_out);
    void clear();
    bool is_free() const { return !_shot; }

    /// False when there is nothing to show any more.
    bool advance(double seconds);
    /// `pose`: how the board is seen anyway.
    void apply(CameraPose& pose, Vec3 board, float aspect);

private:
    CameraPose _framed(const CameraPose& view, Vec3 board) const;

    std::optional<CameraShot> _shot;
    bool _is_leaving = false;
    double _age = 0;
    float _orbit = 0; ///< how far it has turned, in radians
    CameraGlide _glide;
    CameraPose _seen; ///< last
};
