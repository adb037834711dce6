#pragma once
#include "game/table/board/camera/camera_pose.h"

/// Leans the camera towards a spot that the player touched in vain, so that it is easier to hit.
class TapAssist {
public:
    /// Each time it leans more; three times are the most.
    void nudge(Vec3 point);
    void release() { _wanted = 0; }
    /// Leans a little less than was wished for; false when nothing is left of it.
    bool lessen();
    /// False when it has come to rest.
    bool advance(float seconds);
    void apply(CameraPose& pose) const { _lean(pose, _shown_point, _shown); }
    void apply_at_rest(CameraPose& pose) const { _lean(pose, _point, _wanted); }

private:
    static void _lean(CameraPose& pose, Vec3 point, float amount);

    float _wanted = 0, _shown = 0; ///< 0 to 1
    Vec3 _point{0}, _shown_point{0};
};
