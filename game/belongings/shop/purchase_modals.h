#pragma once
#include "engine/ui/containers.h"
#include "game/belongings/looks/look_pictures.h"
#include "game/interface/widgets/dialogs/confirm_modal.h"
#include "game/shared/goods/shop_item_definition.h"

/// Asks before something is paid, and tells what will be left.
class PurchaseConfirmModal : public ConfirmModal {
public:
    PurchaseConfirmModal();
    /// True when he wants to pay. `price_gems` counts when it is above 0.
    Task<bool> ask_to_pay(std::string display_name, int price_coins, int price_gems, bool cosmetic_only = false);
    /// The same with a look at it.
    Task<bool> ask_to_buy(const ShopItemDefinition& item);

private:
    Box& _layout;
    LookPicture& _look;
    Column& _texts;
    Label& _badge;
};

/// Tells how much is missing, and what helps.
class InsufficientBalanceModal : public ConfirmModal {
public:
    /// True when he wants to watch an advertisement for some.
    Task<bool> tell_coins_shortfall(int missing);
    Task<> tell_gems_shortfall(int missing);
};
