/*
 * Registers one scene class under the name that it carries itself.
 */
#include "tools/gallery/scenario/open.h"
#include "engine/scene/scenes.h"
#include "tools/gallery/scenario/scenario_setup.h"

void open_gallery_scenario(Tree&)
{
    scenes::add<ScenarioSetup>(ScenarioSetup::SCENE);
}
