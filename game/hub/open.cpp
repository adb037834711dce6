/*
 * Registers the social hub's screen with the scenes; the tree goes unused.
 */
#include "game/hub/open.h"
#include "engine/scene/scenes.h"
#include "game/hub/social_hub_screen.h"

void open_hub(Tree&)
{
    scenes::add<SocialHubScreen>(SocialHubScreen::SCENE, {.name = "Social", .prefetch = 4});
}
