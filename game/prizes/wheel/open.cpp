/*
 * Starts the wheel's manager, offers it as the `WheelNews` service too, and registers its screen.
 */
#include "game/prizes/wheel/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/prizes/wheel/fortune_wheel_screen.h"

void open_wheel(Tree& tree)
{
    tree.provide_service<WheelNews>(tree.start_service<FortuneWheelManager>());
    scenes::add<FortuneWheelScreen>(FortuneWheelScreen::SCENE, {.name = "Roue de la fortune"});
}
