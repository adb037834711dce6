#pragma once
#include "game/shared/goods/shop_item_definition.h"
#include "game/table/board/pawns/seat_pawn_view.h"
#include <set>

class PawnController;

/// The shop: its items, purchases, the skin of the player's pawns, and those of the other players in an online match.
class ShopManager : public Node, public PawnSkins {
public:
    using Category = ShopItemDefinition::Category;

    // Items
    /// Returns the items of a category that are for sale, including those that the player already owns.
    std::vector<const ShopItemDefinition*> get_shop_items(Category category) const;
    /// Returns null if the shop doesn't know the item.
    const ShopItemDefinition* get_item(const std::string& id) const { return ShopCatalog::shared().find(id); }
    bool is_owned(const std::string& id) const;
    /// Returns all skins for pawns, whether they are for sale or not.
    std::vector<const ShopItemDefinition*> get_all_skins() const;
    /// Returns the player's skins and emotes, then the emotes that everybody has.
    std::vector<ShopItemDefinition> get_owned_cosmetics() const;
    /// Returns where to get a good of any kind, such as "Pass gratuit, palier 30", or "" if neither the pass nor the
    /// shop has it.
    std::string get_skin_source_label(const std::string& id) const;

    // Purchases continue if the screen is left, and are repeated if the connection was lost
    struct Purchase {
        bool ok = false;
        /// "insufficient_coins", "insufficient_gems", "already_owned", "expired", "feature_disabled", "offline",
        /// "network_error" or another error code of the server.
        std::string error;
    };
    Task<Purchase> purchase_async(std::string id);
    bool is_buying(const std::string& id) const { return _buying.contains(id); }

    // Skins; "" is the plain pawn
    std::string get_equipped_skin_id() const;
    /// Returns false if the id isn't a skin, or if the player doesn't own it.
    bool equip_skin(const std::string& id);
    /// Returns the skin of the seat in the current match.
    std::string get_skin_id_for_seat(int seat) const;
    PawnSkin get_skin_visual_for_item(const std::string& item_id, int seat) override;
    std::string my_skin_id() const override { return get_equipped_skin_id(); }
    /// Emitted when the player or another player at the table has changed the skin of their pawns.
    Signal<int, std::string> seat_skin_changed;

private:
    void ready() override;
    Task<Purchase> _buy(std::string id);
    void _apply_skins(PawnController& pawns);
    void _wear(int seat, const std::string& id);
    void _on_loadout_changed(int seat, const std::string& skin);

    std::set<std::string> _buying;
    std::set<std::string> _unanswered; ///< purchases without a reply, which the server may have carried out
    Weak<PawnController> _pawns;
};
