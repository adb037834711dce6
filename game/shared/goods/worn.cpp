/*
 * Finds the slot of a good by asking one catalog after another, and knows the list of valid slots.
 * The first catalog that has the id decides.
 */
#include "game/shared/goods/worn.h"
#include "game/shared/goods/looks.h"
#include "game/shared/goods/shop_item_definition.h"

std::string worn_place(std::string_view id)
{
    if (const auto* item = CustomizationCatalog::shared().find(id))
        return fmt::format("identity_{}", int(item->category));
    if (const auto* emote = EmoteCatalog::shared().find(id))
        return fmt::format("emote_{}", int(emote->category));
    if (YardSkinCatalog::shared().find(id))
        return "yard";
    if (DiceCatalog::shared().find(id))
        return "die";
    const auto* item = ShopCatalog::shared().find(id);
    // The shop also has goods of other categories, and these get no slot here, just like an
    // unknown id.
    return item && item->category == ShopItemDefinition::Category::SKIN ? "skin" : "";
}

bool is_worn_place(std::string_view place)
{
    // These names must match what `worn_place` builds from the category numbers. A new category
    // that can be worn needs an entry here too.
    static constexpr std::string_view PLACES[] = {"skin", "yard", "die", "emote_0", "emote_1", "emote_2", "identity_0",
        "identity_1", "identity_2", "identity_3", "identity_4"};
    return std::ranges::find(PLACES, place) != std::end(PLACES);
}
