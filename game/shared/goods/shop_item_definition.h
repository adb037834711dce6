#pragma once
#include "game/shared/goods/catalog.h"
#include "game/shared/goods/good.h"

/// An item of the shop: a pawn skin, an emote that not everybody has, or the offer for a yard with a price.
struct ShopItemDefinition : Good {
    enum class Category : int { COINS_PACK, GEMS_PACK, SKIN, EMOTE, DAILY_OFFER };

    Category category = Category::SKIN;
    std::string display_price_override; ///< only for a pack
    bool cosmetic_only = true;
    /// Can be owned and worn, but is never sold.
    bool pass_exclusive = false;

    static std::vector<ShopItemDefinition> load_all();
};
using ShopCatalog = Catalog<ShopItemDefinition>;
