#pragma once
#include "game/shared/goods/catalog.h"
#include "game/shared/goods/good.h"

/// What the shop knows: pawn skins, emotes that are not everybody's, and an offer for each yard that has a price.
struct ShopItemDefinition : Good {
    enum class Category : int { COINS_PACK, GEMS_PACK, SKIN, EMOTE, DAILY_OFFER };

    Category category = Category::SKIN;
    std::string display_price_override; ///< of a pack
    bool cosmetic_only = true;
    /// Owned and worn like the others, but never sold.
    bool pass_exclusive = false;

    static std::vector<ShopItemDefinition> load_all();
};
using ShopCatalog = Catalog<ShopItemDefinition>;
