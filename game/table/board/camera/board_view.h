#pragma once
#include "game/table/board/camera/camera_pose.h"

/// A way to look at the board, and what the hand does to it.
class BoardView {
public:
    virtual ~BoardView() = default;

    virtual CameraPose pose(Vec3 board) const = 0;
    /// When all movement is over.
    virtual CameraPose pose_at_rest(Vec3 board) const = 0;
    /// False when it has come to rest.
    virtual bool advance(float seconds) = 0;

    virtual void begin_gesture(double now) = 0;
    /// `unit`: how much of the board one unit of the picture shows.
    virtual void drag(Vec2 way, float unit, double now) = 0;
    virtual void pinch(float spread) = 0;
    virtual void wheel(float notches) = 0;
    virtual void end_gesture(double now, bool may_glide) = 0;

    /// Stops what glides on after a gesture; true when it was fast enough for the player to mean just that.
    virtual bool catch_glide() = 0;
};
