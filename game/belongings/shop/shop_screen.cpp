/*
 * Shows the shop one category at a time and leads the player through a purchase. Choosing a tab
 * rebuilds the grid in `_show_tab`, while `_refresh` updates the existing cards and decides which
 * of the placeholders, banner and grid are visible. A press on a card opens the preview, whose
 * confirmation leads to `_buy`: first the question, then the request, then a celebration or
 * `_show_refusal`. An owned skin skips all that and is put on or taken off at once. The screen
 * learns in `_fetch_state` whether the server can be reached and keeps the answer in
 * `_is_offline`.
 */
#include "game/belongings/shop/shop_screen.h"
#include "engine/base/amount.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/belongings/economy/rewarded_ads.h"
#include "game/belongings/shop/shop_item_card.h"
#include "game/belongings/shop/shop_manager.h"
#include "game/connections/online/remote_config.h"
#include "game/interface/display/notices.h"
#include "game/interface/widgets/motion/button_juice.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/interface/widgets/motion/motion_presets.h"
#include "game/table/sound/audio_manager.h"

using Category = ShopItemDefinition::Category;

// The position in this table is also the index of the tab, which `_show_tab` uses to look up the
// category.
static constexpr std::pair<const char*, Category> TABS[] = {{"Offres", Category::DAILY_OFFER},
    {"Pièces", Category::COINS_PACK}, {"Gemmes", Category::GEMS_PACK}, {"Skins", Category::SKIN},
    {"Émotes", Category::EMOTE}};

ShopScreen::ShopScreen()
{
    place(anchors::FULL);
    _ground.place(anchors::FULL);
    _scroll.place(anchors::FULL);
    _confetti.place(anchors::FULL);
    std::vector<std::string> names;
    for (const auto& [name, category] : TABS)
        names.emplace_back(name);
    _tabs.set_tabs(names);
    _tabs.set_fill(true);
    _tabs.tab_selected.connect(this, &ShopScreen::_show_tab);
    _offline.label().set_wrap(true);
    _offline.label().set_horizontal(Align::FILL, 1);
    // `_refresh` shows the banner only if there is an offer, which the index 0 relies on. An offer
    // that isn't owned yet goes straight to the question, without the preview.
    _banner.pressed.connect(this, [this] {
        const auto& shop = service<ShopManager>();
        const ShopItemDefinition& offer = *shop.get_shop_items(Category::DAILY_OFFER)[0];
        if (shop.is_owned(offer.id))
            _press(offer);
        else
            _buy(offer.id);
    });
    // `_press` sets the id before it opens the dialog.
    _preview.confirmed.connect(this, [this] { _buy(_previewed_id); });
    _bar.set_show_wallet(true);
    ScreenFrame::apply(&_frame, &_bar);
    ButtonJuice::attach(*this);
}

void ShopScreen::ready()
{
    AudioManager::choose(AudioManager::BOUTIQUE);
    // A changed balance is taken as a sign that the server can be reached again.
    service<EconomyManager>().balance_changed.connect(this, [this] {
        _is_offline = false;
        _refresh();
    });
    // `_refresh` asks the shop anew which offers are for sale, so the banner follows the current
    // list even if nothing else happens.
    _minute.timeout.connect(this, [this] {
        _refresh();
        if (_is_offline) // perhaps a single reply got lost, which nothing else reports
            _fetch_state();
    });
    _minute.start(60, true, Pace::REAL);
    // Open the first tab that isn't empty.
    const auto* full = std::ranges::find_if(
        TABS, [](const auto& tab) { return !service<ShopManager>().get_shop_items(tab.second).empty(); });
    // The distance from the start of the table is the index: with no offers but some packs of
    // coins, it is 1. If every category is empty, the first tab is opened.
    const int first = full == std::end(TABS) ? 0 : int(full - TABS);
    _tabs.set_selected(first);
    _show_tab(first);
    // The tab is filled from the local catalogue first, and the reply then only updates it.
    _fetch_state();
}

Task<> ShopScreen::_fetch_state()
{
    const Json reply = co_await service<EconomyManager>().refresh_async();
    // Any reply without "ok" counts as offline, whatever its reason.
    _is_offline = !bool_in(reply, "ok");
    _refresh();
}

void ShopScreen::_show_tab(int tab)
{
    _category = TABS[tab].second;
    // The old cards go away here, so a pointer to a card must not be kept across a wait. `_buy`
    // looks its card up afterwards for this reason.
    _grid.free_children();
    // The card and its handler keep referring to the item after this list is gone. That works
    // because the items live in the shared catalogue.
    for (const ShopItemDefinition* item : service<ShopManager>().get_shop_items(_category))
        _grid.add<ShopItemCard>(*item).pressed.connect(this, [this, item] { _press(*item); });
    _scroll.set_offset({0, 0});
    _refresh();
}

/// Updates the texts and states of all items. The layout stays the same.
void ShopScreen::_refresh()
{
    // Until the server has answered or the screen knows that it is offline, ownership is unknown
    // and the loading state stands in for the grid. An empty tab shows its own message without
    // waiting.
    const bool is_known = _is_offline || !service<EconomyManager>().get_server_view().empty();
    const bool is_empty = _grid.child_count() == 0;
    const auto offers = service<ShopManager>().get_shop_items(Category::DAILY_OFFER);
    _offline.set_visible(_is_offline);
    _banner.set_visible(is_known && _category == Category::DAILY_OFFER && !offers.empty());
    if (!offers.empty()) {
        _banner.show_offer(*offers[0]);
        _banner.set_disabled(service<ShopManager>().is_buying(offers[0]->id));
    }
    _loading.set_visible(!is_known && !is_empty);
    _empty.set_visible(is_empty);
    _grid.set_visible(is_known && !is_empty);
    for (ShopItemCard* card : _grid.all<ShopItemCard>())
        card->refresh();
}

ShopItemCard* ShopScreen::_card_of(const std::string& id) const
{
    // Returns null if the item isn't in the open tab.
    const auto cards = _grid.all<ShopItemCard>();
    const auto found = std::ranges::find(cards, id, [](const ShopItemCard* card) { return card->item().id; });
    return found == cards.end() ? nullptr : *found;
}

// ---------------------------------------------------------------------------------------------------------------------
// Actions of the player

/// Shows the item from all sides before the player buys it. Equips or takes off a skin that is already owned.
void ShopScreen::_press(const ShopItemDefinition& item)
{
    const bool is_owned = service<ShopManager>().is_owned(item.id);
    if (is_owned && item.category == Category::SKIN)
        return _wear(item);
    auto payload = CosmeticPreviewPayload::for_item(shown_look(item));
    if (!payload)
        return;
    // This is the id of the item itself, not of the look in the preview: for an offer, it is the
    // offer that must be bought.
    _previewed_id = item.id;
    // Without a price, the dialog only shows the good.
    if (is_owned) {
        payload->detail = tr("Possédé");
        return _preview.open_item(*payload);
    }
    const bool in_gems = item.price_gems > 0;
    _preview.open_item(*payload, tr("Acheter · %s", amount_text(in_gems ? item.price_gems : item.price_coins)),
        in_gems ? "gem" : "coin");
}

void ShopScreen::_wear(const ShopItemDefinition& skin)
{
    auto& shop = service<ShopManager>();
    // A press on the skin that is already worn takes it off, and "" brings back the plain pawn.
    const bool takes_off = shop.get_equipped_skin_id() == skin.id;
    if (!shop.equip_skin(takes_off ? "" : skin.id))
        return;
    service<Notices>().notify_local(takes_off ? "Retiré" : "Équipé", tr(skin.display_name), "LOCAL");
    Sounds::play("sfx_ui_confirm");
    _refresh();
    // Only the card of a skin leads here, since the banner passes daily offers, so the card can be
    // found in the open tab.
    MotionPresets::pop(*_card_of(skin.id));
}

Task<> ShopScreen::_buy(std::string id)
{
    auto& shop = service<ShopManager>();
    if (!co_await _question.ask_to_buy(*shop.get_item(id)))
        co_return;
    // The purchase is started before the first refresh so that the banner can be disabled while it
    // runs. The second refresh, after the reply, enables it again.
    const auto buying = shop.purchase_async(id);
    _refresh();
    const ShopManager::Purchase purchase = co_await buying;
    _refresh();
    // The player may have changed tabs during the wait. The sound and the notice still come then,
    // but there is no card to animate.
    ShopItemCard* card = _card_of(id);
    if (!purchase.ok) {
        if (card)
            Motion::error_shake(*card, false);
        // Not awaited, so the check runs while the refusal is shown.
        if (purchase.error == EconomyManager::ERROR_OFFLINE || purchase.error == "network_error")
            _fetch_state(); // also shows that the game is offline
        co_return co_await _show_refusal(id, purchase.error);
    }
    Sounds::play("sfx_ui_confirm");
    service<Notices>().notify_local("Achat réussi", "", "");
    if (!card)
        co_return;
    MotionPresets::pop(*card);
    _confetti.confetti(card->center(), 40, -90, 70);
}

Task<> ShopScreen::_show_refusal(std::string id, std::string error)
{
    const ShopItemDefinition& item = *service<ShopManager>().get_item(id);
    const auto& economy = service<EconomyManager>();
    const auto notify = [](const std::string& title, const std::string& body) {
        service<Notices>().notify_local(title, body, Notices::ERROR);
    };
    // The dialogs get the missing amount: a price of 120 with a balance of 45 gives 75. For coins,
    // a positive answer leads on to a rewarded ad.
    if (error == "insufficient_gems")
        co_await _shortfall.open_gems_shortfall(item.price_gems - economy.get_gems());
    else if (error == "insufficient_coins") {
        if (co_await _shortfall.open_coins_shortfall(item.price_coins - economy.get_coins()))
            co_await service<RewardedAds>().watch(RewardedAds::COINS_TOPUP);
    } else if (error == EconomyManager::ERROR_OFFLINE)
        notify("Connexion requise", "Reconnecte-toi pour acheter.");
    else if (error == RemoteConfig::FEATURE_DISABLED_ERROR)
        notify("Boutique fermée", service<RemoteConfig>().disabled_message("shop"));
    else if (error == "already_owned")
        notify("C'est déjà à toi", "Rien n'a été payé.");
    else if (error == "expired")
        notify("Offre expirée", "Elle n'est plus en vente. Rien n'a été payé.");
    else
        notify("Achat impossible", "Réessaie dans un instant.");
}
