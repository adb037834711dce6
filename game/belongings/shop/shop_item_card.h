#pragma once
#include "game/interface/widgets/kit/card.h"
#include "game/shared/goods/shop_item_definition.h"

/// A card with the picture of an item, and its price or a note that the player owns it.
class ShopItemCard : public Card {
public:
    explicit ShopItemCard(const ShopItemDefinition& item);
    const ShopItemDefinition& item() const { return _item; }
    /// Call when the player may have bought or equipped the item, or when a purchase begins or ends.
    void refresh();

private:
    void ready() override;

    const ShopItemDefinition& _item;
};

/// Returns the icon of a category, such as "pawn" for skins.
std::string_view shop_glyph(ShopItemDefinition::Category category);
/// Returns the id of the look to show. For an offer, that is the good that it sells.
const std::string& shown_look(const ShopItemDefinition& item);
/// Returns the seat in whose colour the shop shows the skin: always the same one, and not that of its neighbours.
int shop_seat(const ShopItemDefinition& item);
