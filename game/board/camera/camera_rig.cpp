/*
 * Adds the camera that the rig steers, and names the node.
 */
#include "game/board/camera/camera_rig.h"

CameraRig::CameraRig() : _camera(add<Camera>())
{
    set_name("CameraRig");
}
