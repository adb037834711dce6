#pragma once
#include "engine/ui/containers.h"
#include "game/belongings/looks/look_pictures.h"
#include "game/interface/widgets/dialogs/confirm_modal.h"
#include "game/shared/goods/shop_item_definition.h"

/// Asks for confirmation before a purchase, and shows the balance.
class PurchaseConfirmModal : public ConfirmModal {
public:
    PurchaseConfirmModal();
    /// Returns true if the player wants to pay. The price is in gems if `price_gems` is above 0.
    /// `cosmetic_only` adds a line which says that the item changes nothing in the match.
    Task<bool> ask_to_pay(std::string display_name, int price_coins, int price_gems, bool cosmetic_only = false);
    /// Like ask_to_pay(), with a picture of the item.
    Task<bool> ask_to_buy(const ShopItemDefinition& item);

private:
    void ready() override;

    Box& _layout;
    LookPicture& _look;
    Column& _texts;
    Label& _badge;
};

/// Tells the player how much is missing and how to get more.
class InsufficientBalanceModal : public ConfirmModal {
public:
    /// Returns true if the player wants to watch an advertisement for coins.
    Task<bool> open_coins_shortfall(int missing);
    Task<> open_gems_shortfall(int missing);
};
