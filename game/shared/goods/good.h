#pragma once
#include "engine/files/record.h"
#include "game/shared/goods/rarity.h"

/// Anything that a player can own. The module that draws it finds its look by the id.
struct Good {
    /// How players get the good.
    enum class Origin { BASE, COINS, GEMS, PASS, PREMIUM, MISSION, EVENT, WHEEL, CUP };

    std::string id;
    std::string display_name; ///< French, like the hint
    std::string unlock_hint; ///< how to get it, for players who don't have it
    int rarity = Rarity::COMMON;
    Origin from = Origin::BASE;
    int price_coins = 0, price_gems = 0; ///< at most one is set; both 0 if the good has no price
    std::string expires_at; ///< ISO 8601, in UTC; "" if it is sold without an end
    /// How an object of the board is built. docs/looks.md describes the terms.
    std::vector<std::string> shape;
    /// True if the good can be drawn, like everything that has a shape. Until then, nobody can buy it.
    bool is_drawn = false;
    /// A second id of the same good, owned together with this one: a yard and the offer that sells it have an id each.
    /// "" for all other goods.
    std::string goes_with;

    /// True if every player has the good from the start.
    bool is_default_owned() const { return from == Origin::BASE; }
    bool has_price() const { return price_coins > 0 || price_gems > 0; }
    bool is_for_sale() const { return is_drawn && has_price(); }

    void read(Record& record);
};

/// Returns the good with that id, or null.
const Good* find_good(std::string_view id);
/// Returns all goods, in the order of their records.
const std::vector<const Good*>& all_goods();
