#pragma once
#include "game/table/board/camera/camera_pose.h"

/// Leans the camera towards a spot where the player has tapped without hitting anything, so that it is easier to hit.
class TapAssist {
public:
    /// Leans farther with each call, up to the third.
    void nudge(Vec3 point);
    void release() { _wanted = 0; }
    /// Reduces the lean a little. Returns false once nothing is left of it.
    bool lessen();
    /// Returns false once the camera has come to rest.
    bool advance(float seconds);
    void apply(CameraPose& pose) const { _lean(pose, _shown_point, _shown); }
    void apply_at_rest(CameraPose& pose) const { _lean(pose, _point, _wanted); }

private:
    static void _lean(CameraPose& pose, Vec3 point, float amount);

    float _wanted = 0, _shown = 0; ///< 0 to 1
    Vec3 _point{0}, _shown_point{0};
};
