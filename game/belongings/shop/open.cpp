/*
 * Starts the shop's manager, offers it as the PawnSkins service as well, and adds the shop's
 * screen to the scenes.
 */
#include "game/belongings/shop/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/belongings/shop/shop_manager.h"
#include "game/belongings/shop/shop_screen.h"

void open_shop(Tree& tree)
{
    tree.provide_service<PawnSkins>(tree.start_service<ShopManager>());
    scenes::add<ShopScreen>(ShopScreen::SCENE, {.name = "Boutique", .prefetch = 5});
}
