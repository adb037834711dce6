#pragma once
#include "game/shared/goods/shop_item_definition.h"
#include "game/table/board/pawns/seat_pawn_view.h"
#include <set>

class PawnController;

/// The shop on this device: what it sells, buying it, and the skin that the player's pawns wear, as well as those of
/// the others at an online table.
class ShopManager : public Node, public PawnSkins {
public:
    using Category = ShopItemDefinition::Category;

    // What there is
    /// What is sold of that kind, also what the player has bought already.
    std::vector<const ShopItemDefinition*> get_shop_items(Category category) const;
    /// Nothing when the shop doesn't know it.
    const ShopItemDefinition* get_item(const std::string& id) const { return ShopCatalog::shared().find(id); }
    bool is_owned(const std::string& id) const;
    /// All that pawns can wear, whether it is sold or not.
    std::vector<const ShopItemDefinition*> get_all_skins() const;
    /// His skins and emotes, then the emotes that everybody has.
    std::vector<ShopItemDefinition> get_owned_cosmetics() const;
    /// Where it can be had: "Pass gratuit, palier 30", of dice and others, too. "" when neither pass nor shop has it.
    std::string get_skin_source_label(const std::string& id) const;

    // Buying. It goes on when the screen is left, and asks again when the line was cut.
    struct Purchase {
        bool ok = false;
        /// "insufficient_coins", "insufficient_gems", "already_owned", "expired", "feature_disabled", "offline",
        /// "network_error" or another word of the back end.
        std::string error;
    };
    Task<Purchase> purchase_async(std::string id);
    bool is_buying(const std::string& id) const { return _buying.contains(id); }

    // Skins; "" is the plain pawn
    std::string get_equipped_skin_id() const;
    /// False when it is no skin, or not the player's.
    bool equip_skin(const std::string& id);
    /// What that seat wears in the current match.
    std::string get_skin_id_for_seat(int seat) const;
    PawnSkin skin(const std::string& item_id, int seat) override;
    std::string my_skin_id() const override { return get_equipped_skin_id(); }
    /// Another skin, by the player or by somebody else at the table.
    Signal<int, std::string> seat_skin_changed;

private:
    void ready() override;
    Task<Purchase> _buy(std::string id);
    void _dress_all(PawnController& pawns);
    void _wear(int seat, const std::string& id);
    void _on_loadout_changed(int seat, const std::string& skin);

    std::set<std::string> _buying;
    std::set<std::string> _unanswered; ///< the back end may have sold them, but its word got lost
    Weak<PawnController> _pawns;
};
