/*
 * Gives the game's theme to the `Interface` service, which must exist.
 */
#include "game/theme/open.h"
#include "engine/scene/tree.h"
#include "engine/ui/interface.h"
#include "game/theme/game_theme.h"

void open_theme(Tree&)
{
    service<Interface>().set_theme(game_theme());
}
