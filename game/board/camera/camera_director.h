#pragma once
#include "game/board/camera/camera_rig.h"

/// Chooses how a match is seen: as the player wishes, else from above when several people share the device.
class CameraDirector : public Node {
public:
    void setup(CameraRig& rig);

private:
    void _choose_view();

    Weak<CameraRig> _rig;
};
