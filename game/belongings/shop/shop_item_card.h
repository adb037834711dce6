#pragma once
#include "game/interface/widgets/kit/card.h"
#include "game/shared/goods/shop_item_definition.h"

/// Something that the shop sells, as it looks, with its price or the word that it is the player's.
class ShopItemCard : public Card {
public:
    explicit ShopItemCard(const ShopItemDefinition& item);
    const ShopItemDefinition& item() const { return _item; }
    /// Whether it is his, he wears it or is about to buy it may have changed.
    void refresh();

private:
    void ready() override;

    const ShopItemDefinition& _item;
};

/// The sign of a kind: "pawn" for skins.
std::string_view shop_glyph(ShopItemDefinition::Category category);
/// What one gets to see of it: an offer sells a look of its own.
const std::string& shown_look(const ShopItemDefinition& item);
/// In whose colour the shop shows a skin: always the same one, and its neighbours in others.
int shop_seat(const ShopItemDefinition& item);
