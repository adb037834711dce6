/*
 * Registers the loading screen under its path, then has the board and the gallery add their
 * scenes.
 */
#include "game/app/scenes.h"
#include "engine/scene/scenes.h"
#include "game/board/scenes.h"
#include "game/widgets/nav/loading_screen.h"
#include "game/widgets/nav/nav_stack.h"
#include "tools/gallery/gallery.h"

void add_scenes()
{
    scenes::add<LoadingScreen>(NavStack::LOADING_SCENE);
    add_board_scenes();
    add_whole_gallery();
}
