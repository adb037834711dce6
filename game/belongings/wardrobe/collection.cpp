/*
 * Lists the looks for a slot of the wardrobe, with ownership and source. `collection_of` picks the
 * catalogue and turns each good into an entry through `_entry`, which asks the economy and the
 * shop. Ownership is read at that moment, so the list must be built again when it changes.
 */
#include "game/belongings/wardrobe/collection.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/belongings/shop/shop_manager.h"

std::string CollectionEntry::short_name() const
{
    constexpr std::string_view DASH = " — ";
    const std::string name = tr(display_name);
    // Positions and sizes are in bytes, and the dash with its spaces takes five in UTF-8. In
    // "Pions — Petit car" it is found at 5, so the rest starts at 10.
    const std::size_t dash = name.find(DASH);
    return dash == name.npos ? name : name.substr(dash + DASH.size());
}

/// Returns where to get the good. A yard is sold by an offer of the shop, which has another id.
static std::string _source_of(const Good& good)
{
    const auto& shop = service<ShopManager>();
    for (const std::string& id : {good.id, good.goes_with})
        if (std::string source = shop.get_skin_source_label(id); !source.empty())
            return source;
    return tr(good.unlock_hint);
}

static CollectionEntry _entry(const Good& good, bool has_rarity)
{
    return {good.id, good.display_name, service<EconomyManager>().owns(good.id), _source_of(good),
        has_rarity ? good.rarity : -1};
}

std::vector<CollectionEntry> collection_of(std::string_view place)
{
    std::vector<CollectionEntry> entries;
    // Any slot other than "skin" and "yard" gives the dice, which have no plain entry.
    if (place == "skin") {
        // Owned by default, so it stays first after sorting.
        entries.push_back({"", "Pion de base"});
        for (const ShopItemDefinition* skin : service<ShopManager>().get_all_skins()) {
            // Only skins from the pass show their rarity; the others get -1.
            const bool is_reward = skin->from == Good::Origin::PASS || skin->from == Good::Origin::PREMIUM;
            entries.push_back(_entry(*skin, is_reward));
        }
    } else if (place == "yard") {
        entries.push_back({"", "Yard nu"});
        for (const YardSkinDefinition& yard : YardSkinCatalog::shared().all())
            if (yard.is_drawn)
                entries.push_back(_entry(yard, true));
    } else
        for (const DiceSkinDefinition& die : DiceCatalog::shared().all())
            entries.push_back(_entry(die, true));
    // Two passes keep the catalogue's order within each group: plain, locked A, owned B becomes
    // plain, B, A.
    std::vector<CollectionEntry> sorted;
    for (const bool is_owned : {true, false})
        std::ranges::copy_if(entries, std::back_inserter(sorted),
            [is_owned](const CollectionEntry& entry) { return entry.is_owned == is_owned; });
    return sorted;
}

CosmeticPreviewPayload preview_of(std::string_view place, const CollectionEntry& entry)
{
    using enum CosmeticPreviewPayload::Kind;
    return {place == "skin" ? SKIN : place == "yard" ? YARD : DICE, entry.id, entry.display_name};
}
