/*
 * Filters the shared catalogues into lists for the screens, carries out purchases through the
 * server and dresses the pawns of each seat. A purchase goes from `purchase_async`, which turns
 * away a second call for the same id, to `_buy`, which asks the server and interprets its reply.
 * Ids whose outcome is unknown stay in `_unanswered`, so that a later "already_owned" can be told
 * from a real refusal. Skins reach the board by two paths: for the active seats together when a
 * match is prepared, and for a single seat through `_wear` when a loadout changes.
 */
#include "game/belongings/shop/shop_manager.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/belongings/economy/player_customization_manager.h"
#include "game/belongings/looks/pawn_skins.h"
#include "game/connections/online/remote_config.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/game_setup.h"
#include "game/shared/goods/looks.h"
#include "game/shared/goods/pass_tier_definition.h"
#include "game/table/board/match_opening.h"
#include "game/table/board/match_scene.h"
#include "game/table/board/pawns/pawn_controller.h"

void ShopManager::ready()
{
    // The ids belong to the account that asked. If they outlived it, an item that the next player
    // already owns would be reported as a purchase that has just succeeded.
    service<EconomyManager>().server_state_applied.connect(this, [this](const Json& view) {
        if (view.empty()) // the player has signed out
            _unanswered.clear();
    });
    auto& customization = service<PlayerCustomizationManager>();
    customization.equipped_changed.connect(
        this, [this, &customization](const std::string& place, const std::string& id) {
            // With a negative seat, neither the board nor the listeners of `seat_skin_changed` are
            // told.
            if (const int seat = customization.local_cosmetic_seat(); place == "skin" && seat >= 0)
                _wear(seat, id);
        });
    service<MatchOpening>().prepared.connect(this, [this](MatchScene& match) { _apply_skins(match.pawns()); });
    service<GameEvents>().net_loadout_changed.connect(this, &ShopManager::_on_loadout_changed);
}

// ---------------------------------------------------------------------------------------------------------------------
// Items

std::vector<const ShopItemDefinition*> ShopManager::get_shop_items(Category category) const
{
    auto items = ShopCatalog::shared().by_category(category);
    // Only pointers in this local list are erased. The catalogue keeps its items, and the pointers
    // that are returned lead into it.
    std::erase_if(items, [](const ShopItemDefinition* item) { return !item->is_for_sale(); });
    return items;
}

bool ShopManager::is_owned(const std::string& id) const
{
    // A good that the player owns but that the shop's catalogue lacks gives false.
    return get_item(id) && service<EconomyManager>().owns(id);
}

std::vector<const ShopItemDefinition*> ShopManager::get_all_skins() const
{
    auto skins = ShopCatalog::shared().by_category(Category::SKIN);
    std::erase_if(skins, [](const ShopItemDefinition* skin) { return !skin->is_drawn; });
    return skins;
}

std::vector<ShopItemDefinition> ShopManager::get_owned_cosmetics() const
{
    std::vector<ShopItemDefinition> owned;
    // A daily offer stands for the good that it sells, so it isn't listed as a cosmetic itself.
    for (const ShopItemDefinition& item : ShopCatalog::shared().all())
        if (item.category != Category::DAILY_OFFER && is_owned(item.id))
            owned.push_back(item);
    for (const EmoteDefinition& emote : EmoteCatalog::shared().all())
        if (emote.is_default_owned())
            owned.push_back({emote, Category::EMOTE});
    return owned;
}

std::string ShopManager::get_skin_source_label(const std::string& id) const
{
    // Without this, a tier whose reward has an empty item id would match the plain pawn.
    if (id.empty())
        return "";
    // The pass is searched before the shop, so a good found in both is announced as a reward. An
    // id in the premium reward of tier 12 gives "Pass premium, palier 12".
    for (const PassTierDefinition& tier : PassTierCatalog::shared().all()) {
        if (tier.free_reward.item_id == id)
            return tr("Pass gratuit, palier %d", tier.tier_index);
        if (tier.premium_reward.item_id == id)
            return tr("Pass premium, palier %d", tier.tier_index);
    }
    const ShopItemDefinition* item = get_item(id);
    if (!item)
        return "";
    // Gems take precedence if both prices are set, as in `_buy`. An item without a price falls
    // through to its own hint.
    if (item->price_gems > 0)
        return tr("Boutique, %d gemmes", item->price_gems);
    if (item->price_coins > 0)
        return tr("Boutique, %d pièces", item->price_coins);
    return tr(item->unlock_hint);
}

// ---------------------------------------------------------------------------------------------------------------------
// Buying

Task<ShopManager::Purchase> ShopManager::purchase_async(std::string id)
{
    // `insert` reports false if the id is already there, so a double press gets "busy" while the
    // first purchase goes on. The id stays in the set until the reply is in, which is what
    // `is_buying` reads.
    if (!_buying.insert(id).second)
        co_return Purchase{false, "busy"};
    Purchase purchase = co_await _buy(id);
    _buying.erase(id);
    co_return purchase;
}

Task<ShopManager::Purchase> ShopManager::_buy(std::string id)
{
    const Good* item = find_good(id); // also goods that are sold by other screens
    if (!item || !item->is_for_sale())
        co_return Purchase{false, "unknown_item"};
    // The good may have arrived after an earlier purchase lost its reply. `erase` then returns 1
    // and the purchase counts as successful without a second request; otherwise it returns 0 and
    // the player is told that nothing was bought.
    if (service<EconomyManager>().owns(id))
        co_return Purchase{_unanswered.erase(id) > 0, "already_owned"};
    // Noted before the request is sent, so that the id is kept if no answer comes back. `is_new`
    // is false if an earlier attempt is still open.
    const bool is_new = _unanswered.insert(id).second;
    const Json reply = co_await service<EconomyManager>().call_server_async("rpc_economy_purchase", {{"item_id", id}});
    const std::string error = bool_in(reply, "ok") ? "" : text_in(reply, "error");
    if (error == RemoteConfig::FEATURE_DISABLED_ERROR)
        service<RemoteConfig>().note_server_refusal(reply);
    // After these two errors nobody knows whether the server carried out the purchase, so the id
    // stays. Any other reply settles the matter.
    if (error != "network_error" && error != EconomyManager::ERROR_OFFLINE)
        _unanswered.erase(id);
    // Suppose that a first attempt ends in "network_error" and the second in "already_owned":
    // `is_new` is false, so the first one must have gone through and the result is a success. The
    // same error on a first request is a refusal.
    const bool was_asked_before = !is_new || bool_in(reply, EconomyManager::ASKED_AGAIN);
    if (error.empty() || (error == "already_owned" && was_asked_before))
        co_return Purchase{true};
    // The server has one code for both currencies. It is split here because the shop screen opens
    // a different dialog for each.
    if (error == "insufficient_funds")
        co_return Purchase{false, item->price_gems > 0 ? "insufficient_gems" : "insufficient_coins"};
    co_return Purchase{false, error};
}

// ---------------------------------------------------------------------------------------------------------------------
// Skins

std::string ShopManager::get_equipped_skin_id() const
{
    return service<PlayerCustomizationManager>().get_equipped_id("skin");
}

bool ShopManager::equip_skin(const std::string& id)
{
    return service<PlayerCustomizationManager>().equip("skin", id);
}

std::string ShopManager::get_skin_id_for_seat(int seat) const
{
    return service<PlayerCustomizationManager>().get_id_for_seat("skin", seat);
}

PawnSkin ShopManager::get_skin_visual_for_item(const std::string& item_id, int seat)
{
    return drawn_pawn_skin(item_id, seat);
}

void ShopManager::_apply_skins(PawnController& pawns)
{
    // Kept for changes during the match. The pointer is weak, so `_wear` has to check it.
    _pawns = &pawns;
    for (const int seat : service<GameSetup>().get_active_players())
        pawns.get_gestures().set_player_skin_mesh(seat, get_skin_visual_for_item(get_skin_id_for_seat(seat), seat));
}

void ShopManager::_wear(int seat, const std::string& id)
{
    // The swap is skipped if there is no board or if the seat already shows this mesh. The signal
    // is emitted in either case, as other listeners may show the skin too.
    if (const PawnSkin skin = get_skin_visual_for_item(id, seat);
        _pawns && _pawns->get_gestures().get_seat_skin(seat).mesh != skin.mesh)
        _pawns->get_gestures().swap_player_skin(seat, skin);
    seat_skin_changed.emit(seat, id);
}

/// The server decides, even about the player's own pawns.
void ShopManager::_on_loadout_changed(int seat, const std::string& skin)
{
    // If the server only confirms what the player already wears, there is nothing to do.
    const bool is_own = seat == service<PlayerCustomizationManager>().local_cosmetic_seat();
    if (is_own && skin == get_equipped_skin_id())
        return;
    // For the player's own seat, a successful `equip_skin` reaches `_wear` through
    // `equipped_changed`, connected in `ready`. It is called directly only for other seats, or if
    // equipping was refused, so that the board still follows the server.
    if (!is_own || !equip_skin(skin))
        _wear(seat, skin);
}
