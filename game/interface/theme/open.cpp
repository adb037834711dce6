#include "game/interface/theme/open.h"
#include "engine/scene/tree.h"
#include "engine/ui/interface.h"
#include "game/interface/theme/game_theme.h"
#include "game/interface/theme/icons/icon_catalog.h"

void open_theme(Tree&)
{
    service<Interface>().set_theme(game_theme());
    // Emoji that the game itself shows are drawn in its own style. Players write with those of the emoji font.
    for (const std::string name : {"crown", "medal_gold", "medal_silver", "medal_bronze", "trophy", "star", "dice",
             "fire", "rocket", "target", "clover", "gem", "gamepad"})
        IconCatalog::add_picture("emoji_" + name, "pictures/theme/emoji_" + name + ".png");
}
