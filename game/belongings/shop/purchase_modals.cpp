/*
 * Holds the dialogs around a purchase: one asks for confirmation, the other explains a shortfall.
 * ask_to_buy() adds the picture and leaves the rest to ask_to_pay(), which works out the balance
 * text and puts the price on the button. The two shortfall dialogs share _missing_text() for the
 * amount.
 */
#include "game/belongings/shop/purchase_modals.h"
#include "engine/base/amount.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/label.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/belongings/economy/rewarded_ads.h"
#include "game/belongings/shop/shop_item_card.h"
#include "game/interface/display/responsive.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/interface/widgets/motion/sounds.h"

PurchaseConfirmModal::PurchaseConfirmModal()
    : _layout(content_box()->add<Box>(Box::COLUMN, 12.f)),
      _look(_layout.add<LookPicture>()),
      _texts(_layout.add<Column>(8)),
      _badge(_texts.add<Label>("Cosmétique : ne change rien au jeu", "Caption"))
{
    // Hidden until ask_to_buy() has an item to draw, since ask_to_pay() can also be called alone.
    _look.hide();
    _texts.set_horizontal(Align::FILL, 1);
    _texts.set_vertical(Align::CENTER);
    _badge.set_wrap(true);
    // The message label comes from the base dialog; at index 0 it stands above the badge.
    find<Label>("MessageLabel")->move_to(_texts, 0);
}

/// Places the picture above the text, or next to it on a low screen.
void PurchaseConfirmModal::ready()
{
    Responsive::bind(this, [this] {
        const bool is_low = Responsive::height_class() == DisplayMetrics::COMPACT;
        _layout.set_direction(is_low ? Box::ROW : Box::COLUMN);
        _look.set_minimum_size(is_low ? Vec2(120) : Vec2(0, 148));
        // The new direction and picture size change how much room the panel needs, so it is
        // clamped again.
        _clamp_panel();
    });
}

Task<bool> PurchaseConfirmModal::ask_to_pay(
    std::string display_name, int price_coins, int price_gems, bool cosmetic_only)
{
    const auto& economy = service<EconomyManager>();
    const bool in_gems = price_gems > 0;
    const int gems = economy.get_gems(), coins_left = economy.get_coins() - price_coins;
    // In coins, the text also tells what remains: 500 coins and a price of 120 give 500, then 380.
    // The singular depends on the last number shown, and 0 and 1 both take it.
    const std::string balance = in_gems
        ? tr(gems < 2 ? "Solde : %s gemme" : "Solde : %s gemmes", amount_text(gems))
        : tr(std::abs(coins_left) < 2 ? "Solde : %s, puis %s pièce" : "Solde : %s, puis %s pièces",
              amount_text(economy.get_coins()), amount_text(coins_left));
    _badge.set_visible(cosmetic_only);
    // The answer is awaited only at the end, so that the button can get its price and icon after
    // ask() has been given the plain caption.
    auto answer = ask(tr(display_name), balance, "Acheter");
    const std::string price = amount_text(in_gems ? price_gems : price_coins);
    IconCatalog::decorate_button(*primary_button(), tr("Acheter · %s", price), in_gems ? "gem" : "coin", 24);
    _clamp_panel();
    co_return co_await answer == CONFIRMED;
}

Task<bool> PurchaseConfirmModal::ask_to_buy(const ShopItemDefinition& item)
{
    _look.set_visible(item.is_drawn);
    if (item.is_drawn)
        _look.show_look(shown_look(item), shop_seat(item));
    // This isn't a coroutine, so `item` is only read during the call; ask_to_pay() takes its own
    // copy of the name.
    return ask_to_pay(item.display_name, item.price_coins, item.price_gems, item.cosmetic_only);
}

static std::string _missing_text(int missing, const char* one, const char* several)
{
    // A negative amount counts as 0, and both 0 and 1 use the singular.
    const int count = std::max(0, missing);
    return count > 1 ? tr(several, amount_text(count)) : tr(one, count);
}

Task<bool> InsufficientBalanceModal::open_coins_shortfall(int missing)
{
    Sounds::play("sfx_ui_error_pool");
    const bool has_ads = find_service<RewardedAds>() != nullptr;
    const std::string text = _missing_text(missing, "Il te manque %s pièce.", "Il te manque %s pièces.") + " "
        + tr("Les parties en ligne en rapportent.");
    const auto answer =
        co_await ask("Pas assez de pièces", text, has_ads ? "Regarder une pub" : "D'accord", has_ads ? "Fermer" : "");
    // Without ads the confirming button merely says "D'accord", so pressing it must not count as a
    // wish to watch one.
    co_return answer == CONFIRMED&& has_ads;
}

Task<> InsufficientBalanceModal::open_gems_shortfall(int missing)
{
    Sounds::play("sfx_ui_error_pool");
    const std::string text = _missing_text(missing, "Il te manque %s gemme.", "Il te manque %s gemmes.") + " "
        + tr("La roue, les clubs et les événements en rapportent.");
    co_await ask("Pas assez de gemmes", text, "D'accord", "");
}
