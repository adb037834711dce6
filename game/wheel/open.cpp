/*
 * Starts the fortune wheel's manager and offers it as the WheelNews service.
 */
#include "game/wheel/open.h"
#include "engine/scene/tree.h"
#include "game/wheel/fortune_wheel_manager.h"

void open_wheel(Tree& tree)
{
    tree.provide_service<WheelNews>(tree.start_service<FortuneWheelManager>());
}
