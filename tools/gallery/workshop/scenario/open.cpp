/*
 * Registers the scenario setup screen under its own scene path.
 */
#include "tools/gallery/workshop/scenario/open.h"
#include "engine/scene/scenes.h"
#include "tools/gallery/workshop/scenario/scenario_setup.h"

void open_gallery_scenario(Tree&)
{
    scenes::add<ScenarioSetup>(ScenarioSetup::SCENE);
}
