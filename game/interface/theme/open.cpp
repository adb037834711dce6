#include "game/interface/theme/open.h"
#include "engine/scene/tree.h"
#include "engine/ui/interface.h"
#include "game/interface/theme/game_theme.h"
#include "game/interface/theme/icons/icon_catalog.h"

void open_theme(Tree&)
{
    service<Interface>().set_theme(game_theme());
    // The game's icons use its own drawings of these emoji. Texts written by players use the emoji font.
    for (const std::string name : {"crown", "medal_gold", "medal_silver", "medal_bronze", "trophy", "star", "dice",
             "fire", "rocket", "target", "clover", "gem", "gamepad"})
        IconCatalog::add_picture("emoji_" + name, "pictures/theme/emoji_" + name + ".png");
}
