#pragma once
#include "engine/files/record.h"
#include "game/shared/goods/rarity.h"

/// Something that a player can own, whatever its kind. The room that draws it finds its looks by the id.
struct Good {
    /// What it comes from.
    enum class Origin { BASE, COINS, GEMS, PASS, PREMIUM, MISSION, EVENT, WHEEL, CUP };

    std::string id;
    std::string display_name; ///< French, like the hint
    std::string unlock_hint; ///< for those who don't have it
    int rarity = Rarity::COMMON;
    Origin from = Origin::BASE;
    int price_coins = 0, price_gems = 0; ///< one of them at most; both 0 when it has no price
    std::string expires_at; ///< ISO 8601, in UTC; "" when it is sold without an end
    /// How a thing of the board is built, in the words of docs/looks.md.
    std::vector<std::string> shape;
    /// It can be seen by now, as all that has a shape. Until then nobody can buy it.
    bool is_drawn = false;
    /// A yard is sold by an offer with an id of its own: whoever gets one of the two has both.
    std::string goes_with;

    /// Every player has it from the start.
    bool is_default_owned() const { return from == Origin::BASE; }
    bool has_price() const { return price_coins > 0 || price_gems > 0; }
    bool is_for_sale() const { return is_drawn && has_price(); }

    void read(Record& record);
};

/// The one with that id; nothing when there is none.
const Good* find_good(std::string_view id);
/// All there are, in the order of their records.
const std::vector<const Good*>& all_goods();
