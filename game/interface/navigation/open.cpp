/*
 * Registers the loading screen, then starts the loader ahead of `NavStack`, which obtains it
 * through `service<SceneLoader>()` when it prefetches.
 */
#include "game/interface/navigation/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/interface/navigation/loading_screen.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/navigation/scene_loader.h"

void open_navigation(Tree& tree)
{
    scenes::add<LoadingScreen>(NavStack::LOADING_SCENE, {.is_part = true});
    tree.start_service<SceneLoader>();
    tree.start_service<NavStack>();
}
