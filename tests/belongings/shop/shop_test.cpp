/*
 * Plays a customer of the shop against a back end that runs inside the test. The fixture opens the
 * services, `enter` signs in, pays coins and opens the skins tab, and the tests then press cards
 * and dialogs or call the shop manager directly. Since nothing moves on without steps, a test has
 * to step after a press before it looks at the outcome. Delays and lost replies are set on the
 * shared `network`, while gifts are written straight into the books of the back end.
 */
#include "game/belongings/economy/cosmetics.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/belongings/economy/open.h"
#include "game/belongings/economy/rewarded_ads.h"
#include "game/belongings/shop/open.h"
#include "game/belongings/shop/shop_item_card.h"
#include "game/belongings/shop/shop_manager.h"
#include "game/belongings/shop/shop_screen.h"
#include "game/connections/online/session/network_manager.h"
#include "game/interface/display/notices.h"
#include "server/economy/economy.h"
#include "tests/home/menus/desk.h"

namespace {

// Takes the place of the real notices and keeps the latest title, so a test can read what the
// player would have been told.
struct Heard : Notices {
    void notify_local(const std::string& title, const std::string&, const std::string&) override { last = title; }
    std::string last;
};

/// A player with 500 coins who opens the shop.
struct Shop : Desk {
    Shop()
    {
        open_economy(tree);
        open_shop(tree);
        tree.provide_service<Notices>(heard);
        shop = &service<ShopManager>();
        economy = &service<EconomyManager>();
    }
    // Has to run before a test uses cards or dialogs. Signing in comes first because the payment
    // needs the player's id.
    void enter()
    {
        service<NetworkManager>().ensure_online_ready_async();
        step(30);
        // The other 100 of the 500 coins are there already. A skin for 400 therefore leaves 100,
        // the balance that several tests expect.
        books().pay(player(), {.coins = 400}, "test", "gift");
        hold({390, 844});
        go(ShopDoor::SCENE);
        only<SegmentedTabs>().find<Button>("Tab3")->press(); // the skins
    }
    Economy& books() { return network->back_end().part<Economy>(); }
    std::string player() { return service<NetworkManager>().get_user_id(); }
    // Throws if no card in the current scene has the id, so a wrong tab or id ends the test with a
    // clear message.
    ShopItemCard& card(const std::string& id)
    {
        for (ShopItemCard* card : tree.current_scene()->all<ShopItemCard>())
            if (card->item().id == id)
                return *card;
        throw std::runtime_error("nobody sells " + id);
    }
    // Returns the first match, and `at` throws if the scene has none.
    template <class T> T& only() { return *tree.current_scene()->all<T>().at(0); }
    /// Selects the card, opens its preview, and presses the button that buys the item.
    void buy(const std::string& id)
    {
        card(id).press();
        step(30);
        only<CosmeticPreviewModal>().primary_button()->press();
        step(30);
        only<PurchaseConfirmModal>().primary_button()->press();
    }
    // Steps until the purchase ends, at most 4000 times, which is over a minute at 60 steps per
    // second. A purchase that never ends gives an empty result instead of blocking the test.
    ShopManager::Purchase done(const Task<ShopManager::Purchase>& purchase)
    {
        for (int i = 0; purchase.is_running() && i < 4000; i++)
            step();
        return purchase.is_done() ? purchase.result() : ShopManager::Purchase{};
    }

    Heard heard;
    ShopManager* shop;
    EconomyManager* economy;
};

}

TEST_F(Shop, DialogsStillFitWhenThePhoneIsTurned)
{
    enter();
    // Turns the phone sideways and reads how far the content could be scrolled: 0 means that
    // nothing is cut off. The phone is upright again before the next button is pressed.
    const auto turn_and_measure = [this](ModalBase& dialog) {
        hold({844, 390});
        const float hidden = dialog.find<ScrollView>(ModalBase::SCROLL_NODE)->largest_offset().y;
        hold({390, 844});
        return hidden;
    };
    card("skin_chapeau").press();
    step(30);
    EXPECT_EQ(turn_and_measure(only<CosmeticPreviewModal>()), 0);
    only<CosmeticPreviewModal>().primary_button()->press();
    step(30);
    EXPECT_EQ(turn_and_measure(only<PurchaseConfirmModal>()), 0);
}

TEST_F(Shop, ABoughtSkinCanBeEquipped)
{
    enter();
    for (const auto category :
        {ShopManager::Category::SKIN, ShopManager::Category::DAILY_OFFER, ShopManager::Category::EMOTE})
        for (const auto* item : shop->get_shop_items(category))
            EXPECT_TRUE(item->is_drawn) << item->id;
    EXPECT_EQ(card("skin_chapeau").state(), Card::AVAILABLE);
    // Half a second is 30 steps, so the check that follows the next 30 steps still finds the
    // purchase under way.
    network->delay = 0.5;
    buy("skin_chapeau");
    step(30);
    EXPECT_TRUE(card("skin_chapeau").is_disabled()) << "the purchase is still running";
    step(60);
    EXPECT_EQ(heard.last, "Achat réussi");
    EXPECT_EQ(card("skin_chapeau").state(), Card::OWNED);
    EXPECT_EQ(economy->get_coins(), 100);

    // Pressing the card of an owned skin switches it: the first press puts the skin on, the second
    // takes it off.
    card("skin_chapeau").press();
    EXPECT_EQ(shop->my_skin_id(), "skin_chapeau");
    EXPECT_TRUE(shop->get_skin_visual_for_item("skin_chapeau", 2).mesh);
    card("skin_chapeau").press();
    EXPECT_EQ(shop->my_skin_id(), "");
    for (const char* other : {"skin_maison", "throw_crown", "yard_port", "", " "})
        EXPECT_FALSE(CosmeticEquipService::equip(other)) << other;
    EXPECT_TRUE(CosmeticEquipService::can_equip("skin_maison")) << "it could be worn if the player owned it";
    EXPECT_TRUE(CosmeticEquipService::equip("skin_chapeau"));
    EXPECT_TRUE(CosmeticEquipService::is_equipped("skin_chapeau"));
    // The skin is worn locally at once, but the database row is read only after the back end has
    // had time to store it.
    step(60);
    EXPECT_EQ(network->back_end().database.first<std::string>("SELECT item FROM worn_looks"), "skin_chapeau")
        << "the other players see the new skin";
}

TEST_F(Shop, ListsOwnedItemsAndTheSourcesOfOthers)
{
    enter();
    books().pay(player(), {.item = "skin_tortue"}, "test", "pass");
    books().pay(player(), {.item = "victory_fanfare"}, "test", "emote");
    books().pay(player(), {.item = "offer_marelle"}, "test", "yard");
    economy->refresh_async();
    step(30);
    std::vector<std::string> owned;
    for (const ShopItemDefinition& item : shop->get_owned_cosmetics())
        owned.push_back(item.id);
    // The last two emotes were never paid for, as a player has them from the start. Neither the
    // offer nor its yard appears in this list.
    EXPECT_EQ(owned,
        (std::vector<std::string>{"skin_tortue", "victory_fanfare", "capture_hammer_basic", "victory_confetti"}));
    EXPECT_EQ(shop->get_owned_cosmetics().back().category, ShopManager::Category::EMOTE);
    EXPECT_TRUE(std::ranges::count(shop->get_all_skins(), "skin_tortue", &ShopItemDefinition::id))
        << "although it is not for sale";

    // Covers both passes, the shop and the wheel. The classic die, which a player has without
    // paying, gets an empty label, and so does an empty id.
    for (const auto& [id, source] :
        {std::pair("skin_tortue", "Pass gratuit, palier 30"), {"skin_lanterne", "Pass premium, palier 30"},
            {"die_ardoise", "Pass gratuit, palier 2"}, {"skin_chapeau", "Boutique, 400 pièces"},
            {"skin_cornet", "Roue de la fortune"}, {"die_classic", ""}, {"", ""}})
        EXPECT_EQ(shop->get_skin_source_label(id), source) << id;

    // An item is known if the game has it at all, whether or not this player owns it.
    EXPECT_TRUE(CosmeticGrantService::is_known("skin_lanterne") && !CosmeticGrantService::is_owned("skin_lanterne"));
    EXPECT_TRUE(CosmeticGrantService::is_owned("yard_marelle")) << "it belongs to the offer that the player bought";
    EXPECT_FALSE(CosmeticGrantService::is_known(" "));
}

TEST_F(Shop, ARefusedPurchaseHasAReasonAndCostsNothing)
{
    enter();
    buy("skin_theiere");
    step(60);
    // Position 0 means that the message begins with these words. The missing amount after them
    // isn't checked.
    EXPECT_EQ(only<InsufficientBalanceModal>().find<Label>("MessageLabel")->text().find("Il te manque"), 0u);
    // This skin is paid for in gems, so the 500 coins don't help.
    EXPECT_EQ(done(shop->purchase_async("skin_phare")).error, "insufficient_gems");
    EXPECT_EQ(done(shop->purchase_async("skin_tortue")).error, "unknown_item") << "it is not for sale";
    EXPECT_EQ(done(shop->purchase_async("nothing")).error, "unknown_item");
    EXPECT_TRUE(done(shop->purchase_async("skin_chapeau")).ok);
    EXPECT_EQ(done(shop->purchase_async("skin_chapeau")).error, "already_owned");
    // 500 - 400 = 100: the one successful purchase was charged and the refused ones were not.
    EXPECT_EQ(economy->get_coins(), 100);
}

TEST_F(Shop, APurchaseIsChargedOnceEvenIfRepliesAreLost)
{
    enter();
    // Two lost replies are made up for by repeating the call. Four, as set further down, are too
    // many, and the purchase ends with an error.
    network->lost_answers = 2;
    EXPECT_TRUE(done(shop->purchase_async("skin_chapeau")).ok) << "the repeated call reports that the player owns it";
    EXPECT_EQ(economy->get_coins(), 100);

    books().pay(player(), {.coins = 100}, "test", "more");
    network->lost_answers = 4;
    EXPECT_EQ(done(shop->purchase_async("skin_chess_pawn")).error, "network_error");
    // A new try after a network error counts as a success, whereas buying again after a success
    // gives "already_owned".
    EXPECT_TRUE(done(shop->purchase_async("skin_chess_pawn")).ok) << "the player can try again later";
    // The 100 coins left and the 100 added make 200, and both calls together may use up no more
    // than that.
    EXPECT_EQ(economy->get_coins(), 0);
}

TEST_F(Shop, TheOfflineNoteDisappearsAfterReconnecting)
{
    enter();
    // Leaves the shop, so that entering it again meets the 503 reply.
    go("a");
    network->answers = {{503}};
    go(ShopDoor::SCENE);
    // Kept in a variable because `offline` is an iterator into it.
    const auto labels = tree.current_scene()->all<IconLabel>();
    const auto offline = std::ranges::find(labels, "Sans connexion, on regarde sans acheter.", &IconLabel::text);
    ASSERT_NE(offline, labels.end());
    EXPECT_TRUE((*offline)->is_shown());
    // Nothing is pressed in the meantime: the note has to go away by itself within 61 seconds.
    tree.run_for(61);
    EXPECT_FALSE((*offline)->is_shown()) << "only one reply was lost";
}

TEST_F(Shop, TheOfferOfTheDayIsNotSoldTwice)
{
    enter();
    only<SegmentedTabs>().find<Button>("Tab0")->press();
    auto& banner = only<DailyOfferBanner>();
    auto& question = only<PurchaseConfirmModal>();
    banner.press();
    step(30);
    EXPECT_TRUE(question.is_visible());
    // The dialog has to be gone before the second press, or the later check would see this one.
    question.dismiss();
    step(30);
    // Books the offer without the dialogs, as if it had been bought elsewhere. The client learns
    // of it through the refresh.
    books().pay(player(), {.item = shop->get_shop_items(ShopManager::Category::DAILY_OFFER)[0]->id}, "test", "bought");
    economy->refresh_async();
    step(30);
    banner.press();
    step(30);
    EXPECT_FALSE(question.is_visible());
    EXPECT_TRUE(only<CosmeticPreviewModal>().is_visible());
}

TEST_F(Shop, OffersShowTheRemainingTime)
{
    constexpr std::int64_t NOW = 1'800'000'000;
    const auto left = [](std::int64_t seconds) {
        // `NOW` and the offsets are in seconds, while `iso_time` takes milliseconds.
        return DailyOfferBanner::countdown(iso_time((NOW + seconds) * 1000), NOW);
    };
    // From a day upwards the minutes are dropped: 191400 s are 2 days, 5 hours and 10 minutes,
    // shown as "2 j 5 h".
    EXPECT_EQ(left(2 * 86400 + 5 * 3600 + 600), "2 j 5 h restantes");
    EXPECT_EQ(left(3 * 3600 + 7 * 60), "3 h 07 restantes");
    EXPECT_EQ(left(3600), "1 h 00 restantes");
    // Less than a minute still counts as one minute, and the offer expires exactly at 0.
    EXPECT_EQ(left(59), "1 min restante");
    EXPECT_EQ(left(0), "Offre expirée");
    // A date that can't be read counts as expired, but an empty one gives no text.
    EXPECT_EQ(DailyOfferBanner::countdown("soon", NOW), "Offre expirée");
    EXPECT_EQ(DailyOfferBanner::countdown("", NOW), "");
}
