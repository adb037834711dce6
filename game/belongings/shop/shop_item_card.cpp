/*
 * Shows one item of the shop as a card, and holds the helpers that choose its glyph, seat and
 * look. The constructor sets what stays the same, ready() adds the picture, and refresh() derives
 * state and price from ShopManager, so it has to run again when ownership, the equipped skin or a
 * purchase changes.
 */
#include "game/belongings/shop/shop_item_card.h"
#include "engine/base/amount.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/panel.h"
#include "game/belongings/looks/look_pictures.h"
#include "game/belongings/shop/shop_manager.h"
#include "game/interface/widgets/kit/glyph_box.h"

using Category = ShopItemDefinition::Category;

std::string_view shop_glyph(Category category)
{
    switch (category) {
    case Category::COINS_PACK:
        return "coin";
    case Category::GEMS_PACK:
        return "gem";
    case Category::SKIN:
        return "pawn";
    case Category::EMOTE:
        return "emote";
    case Category::DAILY_OFFER:
        break;
    }
    return "gift";
}

// Spreads the items over the seats by their index in the catalogue: if there are 4 seats, index 6
// gets seat 2. The index comes from the address, so `item` must be the catalogue's own element and
// not a copy.
int shop_seat(const ShopItemDefinition& item)
{
    return int(&item - ShopCatalog::shared().all().data()) % BoardConfig::PLAYER_COUNT;
}

// The result refers into `item` and is valid only as long as that is.
const std::string& shown_look(const ShopItemDefinition& item)
{
    return item.goes_with.empty() ? item.id : item.goes_with;
}

ShopItemCard::ShopItemCard(const ShopItemDefinition& item) : Card(item.display_name), _item(item)
{
    const std::string glyph(shop_glyph(item.category));
    // A drawn item gets its picture in ready(), so its glyph shrinks to a mark in the corner.
    if (item.is_drawn) {
        auto& corner = add<GlyphBox>(glyph, 20.f, "text_secondary");
        corner.set_floating(true);
        corner.place(anchors::TOP_LEFT, {14, 14, 34, 34});
    } else
        set_visual_glyph(glyph);
    set_tag(item.cosmetic_only ? "Cosmétique" : "");
    refresh();
}

void ShopItemCard::ready()
{
    if (_item.category == Category::SKIN)
        visual_slot().add<SeatPawnView>(0).show_pawn(shop_seat(_item), _item.id);
    else if (_item.is_drawn)
        visual_slot().add<LookPicture>(shown_look(_item), shop_seat(_item));
}

void ShopItemCard::refresh()
{
    const auto& shop = service<ShopManager>();
    const bool is_pack = _item.category == Category::COINS_PACK || _item.category == Category::GEMS_PACK;
    // Packs never count as owned, as they can be bought repeatedly.
    const bool is_owned = !is_pack && shop.is_owned(_item.id);
    set_state(is_owned ? OWNED : AVAILABLE);
    if (is_owned && shop.get_equipped_skin_id() == _item.id) {
        set_variant(HIGHLIGHT);
        visual_slot().set_opacity(1); // not greyed out like other owned items: the player wears it
    } else
        set_variant(STANDARD);
    // Has to come before the price, which reads is_disabled() to show that a purchase is under
    // way.
    set_disabled(shop.is_buying(_item.id));
    if (is_pack)
        set_price(_item.display_price_override.empty() ? "Bientôt" : _item.display_price_override, "");
    else if (is_disabled())
        set_price("Achat…", "");
    else if (is_owned)
        set_price("Possédé", "check");
    else if (_item.price_gems > 0)
        set_price(amount_text(_item.price_gems), "gem");
    else
        set_price(amount_text(_item.price_coins), "coin");
}
