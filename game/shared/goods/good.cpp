/*
 * Reads the fields that all goods share, and finds any good by id across the separate catalogs.
 * Reading fills in a price from the rarity and a hint from the origin, then lets the record
 * replace both and checks that price and origin agree. The lookup rests on one index, built from
 * the shared catalogs at its first use, which points to their goods instead of copying them.
 */
#include "game/shared/goods/good.h"
#include "game/shared/goods/looks.h"
#include "game/shared/goods/shop_item_definition.h"

namespace {

struct Price {
    int coins = 0, gems = 0;
    void read(Record& record)
    {
        record.field("price_coins", coins, 0);
        record.field("price_gems", gems, 0);
    }
};

}

/// Returns the price of a look with that rarity, or 0 if none is sold for that currency.
static int _price(int rarity, int Price::* currency)
{
    // Loaded at the first call and kept, so reading many goods opens the price records once.
    static const auto prices = load_records<Price>("resources/goods/prices");
    const auto found = std::ranges::find(prices, Rarity::key(rarity), [](const auto& entry) { return entry.first; });
    return found == prices.end() ? 0 : found->second.*currency;
}

static const char* _hint(Good::Origin from)
{
    using enum Good::Origin;
    switch (from) {
    case BASE:
        return "";
    case COINS:
    case GEMS:
        return "Boutique";
    case PASS:
        return "Pass gratuit";
    case PREMIUM:
        return "Pass Premium";
    case MISSION:
        return "Mission";
    case EVENT:
        return "Événement";
    case WHEEL:
        return "Roue de la fortune";
    case CUP:
        return "Tournoi";
    }
    return "";
}

// Derived definitions call this from their own read() and may set defaults such as is_drawn
// beforehand. The id is not known yet at this point: the loader assigns it afterwards.
void Good::read(Record& record)
{
    record.field("display_name", display_name);
    auto rarity_value = Rarity::Value(rarity);
    record.field("rarity", rarity_value, {"COMMON", "RARE", "SUPER_RARE", "EPIC", "LEGENDARY", "MYTHIC"});
    rarity = rarity_value;
    record.field("from", from, {"base", "coins", "gems", "pass", "premium", "mission", "event", "wheel", "cup"});
    // This must come before the price fields are read, so that the price of the rarity is a
    // default which a record can replace.
    if (from == Origin::COINS)
        price_coins = _price(rarity, &Price::coins);
    if (from == Origin::GEMS)
        price_gems = _price(rarity, &Price::gems);
    record.field("price_coins", price_coins, 0);
    record.field("price_gems", price_gems, 0);
    record.field("expires_at", expires_at);
    record.field("shape", shape);
    // A shape implies that the good is drawn, and |= keeps a true that a derived read() set
    // before.
    is_drawn |= !shape.empty();
    record.field("is_drawn", is_drawn);
    unlock_hint = _hint(from);
    record.field("unlock_hint", unlock_hint);

    if (display_name.empty())
        record.fault("il lui faut un nom");
    // Each price must be positive exactly when the origin is its currency. A good from COINS with
    // a price of 0 is a fault, and so is one from MISSION with 200 coins.
    if ((price_coins > 0) != (from == Origin::COINS) || (price_gems > 0) != (from == Origin::GEMS))
        record.fault(fmt::format("{} pièces et {} gemmes ne vont pas avec sa provenance", price_coins, price_gems));
}

namespace {

// The pointers and the string_view keys refer to goods inside the catalogs, which therefore have
// to stay where they are as long as the index is used.
struct GoodIndex {
    GoodIndex()
    {
        add(CustomizationCatalog::shared());
        add(DiceCatalog::shared());
        add(StickerCatalog::shared());
        add(YardSkinCatalog::shared());
        add(ThrowableCatalog::shared());
        add(AnimatedEmoteCatalog::shared());
        add(ShopCatalog::shared());
        add(EmoteCatalog::shared()); // only adds the emotes that the shop doesn't have
    }
    template <class T> void add(const Catalog<T>& catalog)
    {
        // For a repeated id, emplace fails and the first good stays, so `all` holds no id twice
        // and the order of the add() calls decides which copy is found.
        for (const Good& good : catalog.all())
            if (by_id.emplace(good.id, &good).second)
                all.push_back(&good);
    }

    std::vector<const Good*> all;
    std::unordered_map<std::string_view, const Good*> by_id;
};

}

static const GoodIndex& _index()
{
    static const GoodIndex index;
    return index;
}

const Good* find_good(std::string_view id)
{
    const auto found = _index().by_id.find(id);
    return found == _index().by_id.end() ? nullptr : found->second;
}

const std::vector<const Good*>& all_goods()
{
    return _index().all;
}
