#pragma once
#include "game/table/board/camera/camera_pose.h"

/// A way to look at the board, and how it responds to gestures.
class BoardView {
public:
    virtual ~BoardView() = default;

    virtual CameraPose pose(Vec3 board) const = 0;
    /// Returns the pose in which all movement will end.
    virtual CameraPose pose_at_rest(Vec3 board) const = 0;
    /// Returns false once the view has come to rest.
    virtual bool advance(float seconds) = 0;

    virtual void begin_gesture(double now) = 0;
    /// `movement` is that of the finger, in units of the picture. Each of them shows `unit` units of the board.
    virtual void drag(Vec2 movement, float unit, double now) = 0;
    virtual void pinch(float spread) = 0;
    virtual void wheel(float notches) = 0;
    virtual void end_gesture(double now, bool may_glide) = 0;

    /// Stops the movement that continues after a gesture. Returns true if it was so fast that the player only pressed
    /// to stop it.
    virtual bool catch_glide() = 0;
};
