/*
 * Checks rarities, the goods of the shop, their previews and the validation of their records. The
 * tests of prices and previews look up goods by id in the game's own catalogue, so they have to be
 * changed together with its data. The tests of records and periods instead fill definitions
 * themselves. Records are read through Record, which collects the faults that are counted here.
 */
#include "engine/base/log.h"
#include "game/shared/goods/cosmetic_preview_payload.h"
#include "game/shared/goods/mission_definition.h"
#include "game/shared/goods/shop_item_definition.h"
#include <gtest/gtest.h>

TEST(Goods, UnknownRaritiesBecomeTheNearest)
{
    // Numbers outside the range are moved to its nearest end: -1 becomes the lowest rarity, while
    // 9, 12 and 99 become the highest.
    EXPECT_EQ(Rarity::display_name(-1), "Commun");
    EXPECT_EQ(Rarity::display_name(9), "Mythique");
    EXPECT_EQ(Rarity::key(12), "MYTHIC");
    EXPECT_EQ(Rarity::border_width(Rarity::SUPER_RARE), 2);
    EXPECT_TRUE(Rarity::triggers_spotlight(99) && !Rarity::triggers_spotlight(Rarity::SUPER_RARE));
    EXPECT_EQ(Rarity::from_key("epic"), Rarity::EPIC);
    // Keys may be in small letters but must be complete. A space instead of the underscore or a
    // missing letter already leads to the lowest rarity.
    for (const char* unknown : {"SUPER RARE", "", "EPI"})
        EXPECT_EQ(Rarity::from_key(unknown), Rarity::COMMON) << unknown;
}

TEST(Goods, AYardHasThePriceOfItsOffer)
{
    // The yard and its offer are two records that name each other in goes_with and both state the
    // price. If only one of them is changed, this test fails.
    const Good* yard = find_good("yard_marelle");
    const ShopItemDefinition* offer = ShopCatalog::shared().find("offer_marelle");
    ASSERT_TRUE(yard && offer);
    EXPECT_EQ(yard->goes_with, offer->id);
    EXPECT_EQ(offer->goes_with, yard->id);
    EXPECT_EQ(yard->price_coins, 200);
    EXPECT_EQ(offer->price_coins, 200);
    EXPECT_EQ(offer->category, ShopItemDefinition::Category::DAILY_OFFER);
    EXPECT_FALSE(ShopCatalog::shared().find("offer_feu")) << "it belongs to the season pass";
}

TEST(Goods, ItemsThatAreNotSoldHaveNoPrice)
{
    const ShopItemDefinition* tortoise = ShopCatalog::shared().find("skin_tortue");
    ASSERT_TRUE(tortoise);
    EXPECT_TRUE(tortoise->pass_exclusive && !tortoise->has_price() && !tortoise->is_for_sale());
    EXPECT_EQ(find_good("capture_ombre")->price_gems, 320);
    EXPECT_EQ(find_good("throw_water")->price_coins, 500);
    EXPECT_TRUE(find_good("die_classic")->is_default_owned());
    EXPECT_FALSE(find_good("arena_neige")) << "arenas can't be owned";
    EXPECT_FALSE(find_good(""));
}

TEST(Goods, CanBePreviewedByTheirId)
{
    for (const auto& [id, kind] : {std::pair("yard_marelle", "Skin de yard"), {"skin_tortue", "Skin de pion"},
             {"capture_hammer_basic", "Émote de capture"}, {"victory_confetti", "Émote de victoire"}}) {
        const auto payload = CosmeticPreviewPayload::for_item(id);
        ASSERT_TRUE(payload) << id;
        EXPECT_EQ(payload->kind_label(), kind);
        // The comparison with a std::string compares the text. Two plain character pointers would
        // be compared by their addresses.
        EXPECT_EQ(payload->shows_pawn(), kind != std::string("Émote de capture"));
    }
    // Ids are matched exactly, so a leading space is enough to find nothing. The die can't be
    // previewed by its id here, but for_die() below accepts it.
    for (const char* none : {"id_title_tortue", "throw_crown", "die_ardoise", "offer_marelle", " yard_marelle", ""})
        EXPECT_FALSE(CosmeticPreviewPayload::is_previewable(none)) << none;
    EXPECT_EQ(CosmeticPreviewPayload::for_die("die_ardoise")->kind_label(), "Skin de dés");
}

TEST(Goods, InvalidRecordsAreLogged)
{
    // The faults below are intended, so this receiver drops their messages as long as it exists.
    const LogCapture quiet([](LogLevel, const std::string&) { });
    // The definition is passed by value, so each call starts with fresh defaults. The name is
    // filled in here, so that the rows only list the fields that matter.
    const auto faults = [](auto definition, Json fields) {
        fields["display_name"] = "Essai";
        Record record("essai", fields);
        record.read_into(definition);
        return record.faults().size();
    };
    // This is the valid basis of the next rows: sold for coins, without an explicit price. Each of
    // them adds one fault to it.
    EXPECT_EQ(faults(ShopItemDefinition(), {{"from", "coins"}}), 0u);
    EXPECT_EQ(faults(ShopItemDefinition(), {{"from", "coins"}, {"price_gems", 5}}), 1u) << "two prices";
    EXPECT_EQ(faults(ShopItemDefinition(), {{"from", "coins"}, {"price_coins", -1}}), 1u);
    EXPECT_EQ(faults(ShopItemDefinition(), {{"from", "coins"}, {"rarity", "EPIC"}}), 1u)
        << "this rarity is only sold for gems";
    EXPECT_EQ(faults(ShopItemDefinition(), {{"from", "the sky"}}), 1u);
    EXPECT_EQ(faults(DiceSkinDefinition(), {{"pip_color", "#FAF7ED"}}), 1u) << "the pips would be invisible";
    EXPECT_EQ(faults(CosmeticItemDefinition(), {{"starts_at", 100}, {"ends_at", 50}}), 1u);
    const Json typing_error{{"kind", "CONDITIONAL_WIN"}, {"condition", {{"win", true}, {"capture_min", 3}}}};
    EXPECT_EQ(faults(MissionDefinition(), typing_error), 1u) << "this condition can never be met";
    EXPECT_EQ(faults(MissionDefinition(), {{"kind", "CAPTURE_PAWN"}, {"scope", "PER_MATCH"}}), 1u)
        << "a mission within one match needs a condition";
}

TEST(Goods, PlateItemsAreAvailableDuringTheirPeriod)
{
    CosmeticItemDefinition item;
    item.season_id = "season_01";
    item.starts_at = 100;
    item.ends_at = 200;
    // The first and the last second both belong to the period. The season has to match as well:
    // 150 is within the period, but another season makes the item unavailable.
    EXPECT_TRUE(item.is_active("season_01", 100) && item.is_active("season_01", 200));
    EXPECT_FALSE(item.is_active("season_01", 99) || item.is_active("season_01", 201));
    EXPECT_FALSE(item.is_active("season_02", 150));
}
