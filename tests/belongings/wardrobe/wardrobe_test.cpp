/*
 * Dresses a player through the screens for the name plate and the inventory, then does the same
 * during an online match. The first fixture opens the services, signs in and pays for a few items,
 * and the second one adds a room with another player and a `LookChange`. Outside a match an item
 * is worn at once, while in a match a skin waits for the answer of the back end, which also limits
 * how often it can change. One step is a sixtieth of a second, so waits are written as seconds
 * times 60.
 */
#include "engine/ui/widgets/label.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/belongings/economy/open.h"
#include "game/belongings/economy/player_customization_manager.h"
#include "game/belongings/emotes/open.h"
#include "game/belongings/looks/cosmetic_preview_modal.h"
#include "game/belongings/looks/open.h"
#include "game/belongings/shop/open.h"
#include "game/belongings/wardrobe/customization_screen.h"
#include "game/belongings/wardrobe/inventory_screen.h"
#include "game/belongings/wardrobe/look_change.h"
#include "game/belongings/wardrobe/open.h"
#include "game/belongings/wardrobe/wardrobe_sheet.h"
#include "game/belongings/wardrobe/yard_skin_manager.h"
#include "game/connections/countries/open.h"
#include "game/connections/online/session/network_manager.h"
#include "game/table/nameplate/open.h"
#include "game/table/nameplate/player_tag_renderer.h"
#include "server/economy/economy.h"
#include "tests/home/menus/desk.h"
#include "tests/server/client.h"

namespace {

/// A player who owns a few items to wear.
struct Wardrobes : Desk {
    Wardrobes()
    {
        open_nameplate(tree);
        open_countries(tree);
        open_economy(tree);
        open_looks(tree);
        open_emotes(tree);
        open_shop(tree);
        open_wardrobe(tree);
        // Fetched after the `open_` calls, which set up the services.
        worn = &service<PlayerCustomizationManager>();
        service<NetworkManager>().ensure_online_ready_async();
        step(30);
        for (const char* item : {"id_frame_craie", "skin_phare", "skin_tortue", "die_kiwi"})
            network->back_end().part<Economy>().pay(
                service<NetworkManager>().get_user_id(), {.item = item}, "test", item);
        service<EconomyManager>().refresh_async();
        step(30);
        hold({390, 844});
    }
    /// Returns the card with that title.
    template <class T = Card> T& card(const std::string& title)
    {
        // Compares the title on the screen, not the item's id, so it must match the French text
        // exactly.
        for (T* card : tree.current_scene()->all<T>())
            if (card->template find<Label>("TitleLabel")->text() == title)
                return *card;
        throw std::runtime_error("there is no " + title);
    }
    Sheet& sheet() const { return *tree.current_scene()->all<Sheet>().at(0); }
    std::string tag(const std::string& title) { return card(title).find<Label>("TagLabel")->text(); }

    PlayerCustomizationManager* worn;
};

}

TEST_F(Wardrobes, ItemsOfTheNamePlateCanBeEquipped)
{
    go(CustomizationDoor::SCENE);
    EXPECT_EQ(tag("Sans cadre"), "Équipé") << "the entry for no frame can be equipped, too";
    // There is nothing to reset while no item is worn.
    EXPECT_FALSE(part("ResetButton").is_visible());
    card("Trait de craie").press();
    step();
    // The tag depends on the state of the item: "Équipé" if it is worn, its rarity if it is merely
    // owned, and its source if it is locked.
    EXPECT_EQ(tag("Trait de craie"), "Équipé");
    EXPECT_EQ(tag("Sans cadre"), "Commun");
    EXPECT_EQ(tag("Paille tressée"), "Pass gratuit");
    card("Paille tressée").press();
    EXPECT_EQ(worn->get_equipped_id("identity_0"), "id_frame_craie") << "the frame that was pressed is locked";

    choose("Tabs", 2);
    card("Pion de bois").press();
    // Frame and badge are separate slots, so the badge leaves the frame in place. Pressing the
    // badge again empties its own slot alone.
    EXPECT_EQ(worn->my_items(), (PlateItems{"id_frame_craie", "id_badge_pion"}));
    card("Pion de bois").press();
    EXPECT_EQ(worn->my_items(), (PlateItems{"id_frame_craie"}));
    press("ResetButton");
    EXPECT_EQ(worn->my_items(), PlateItems());
    choose("Tabs", 0);
    EXPECT_TRUE(part("CountrySearch").is_shown());
}

TEST_F(Wardrobes, LooksCanBeEquippedInTheInventory)
{
    go(InventoryDoor::SCENE);
    EXPECT_EQ(tag("Noir sur blanc"), "équipé");
    card("Phare").press();
    step(20);
    EXPECT_TRUE(sheet().is_open());
    EXPECT_EQ(part<Label>("NameLabel").text(), "Phare");
    press("EquipButton");
    EXPECT_EQ(worn->get_equipped_id("skin"), "skin_phare");
    EXPECT_EQ(part<Button>("EquipButton").text(), "Déséquiper");
    press("EquipButton");
    // A skin that is taken off leaves an empty id, which stands for the plain pawn. A die goes
    // back to the classic one instead.
    EXPECT_EQ(worn->get_equipped_id("skin"), "");

    hold({844, 390}); // the sheet is replaced by the dock
    EXPECT_FALSE(sheet().is_open());
    tree.current_scene()->find<Button>("Tab4")->press();
    // Gives the new tab time to fill before its cells are counted.
    step(2);
    // These are the die that the fixture paid for and the classic one.
    EXPECT_EQ(tree.current_scene()->all<InventoryCosmeticCell>().size(), 2u) << "the player owns two dice";
    card("Kiwi").press();
    press("EquipButton");
    EXPECT_EQ(worn->get_equipped_id("die"), "die_kiwi");
    press("EquipButton");
    EXPECT_TRUE(CosmeticEquipService::is_equipped("die_classic")) << "the classic die replaces a die that is taken off";

    tree.current_scene()->find<Button>("Tab2")->press();
    step(2);
    card("Maillet").press();
    EXPECT_EQ(part<Button>("EquipButton").text(), "Déséquiper") << "everybody owns the mallet";
    press("EquipButton");
    EXPECT_EQ(part<Button>("EquipButton").text(), "Équiper") << "captures are also possible without an emote";
}

TEST_F(Wardrobes, APreviewEndsWithOneAnswer)
{
    auto& modal = tree.root().add<CosmeticPreviewModal>();
    std::string signals;
    modal.closed.connect([&] { signals += "closed "; });
    modal.confirmed.connect([&] { signals += "confirmed "; });
    const auto phare = *CosmeticPreviewPayload::for_item("skin_phare");
    modal.open_item(phare, "Acheter · 120", "gem");
    step(30);
    modal.primary_button()->press();
    step(60);
    // `closed` comes before `confirmed`, so a listener can't take `closed` for a refusal.
    EXPECT_EQ(signals, "closed confirmed ");
    EXPECT_FALSE(modal.is_visible());
    modal.open_item(phare, "Acheter · 120", "gem");
    step(30);
    modal.tertiary_button()->press();
    step(60);
    modal.open_item(phare);
    step(30);
    modal.primary_button()->press();
    step(60);
    // The second opening is left through the third button. The last one has no price, so its main
    // button merely closes the preview. Both add "closed" without "confirmed".
    EXPECT_EQ(signals, "closed confirmed closed closed ");
}

namespace {

std::string token_of(BackEnd& back_end, const Json& device)
{
    std::string token;
    // Asks the back end directly instead of going through the network. The answer must arrive
    // before `take` returns, because the token is returned right after it.
    back_end.calls.take({"sign_in_device", Json{{"device", device}}.dump(), "", "", "127.0.0.1"},
        [&](int, const std::string& answer) { token = text_in(*parse_json(answer), "token"); });
    return token;
}

/// The same player in a match with another one.
struct WardrobeInMatch : Wardrobes {
    WardrobeInMatch()
    {
        auto& manager = service<NetworkManager>();
        const auto room = manager.create_private_match_async(2);
        // The room must exist before `max` can join, as its `match_id` is needed for that.
        step(60);
        // An empty text means that joining worked.
        EXPECT_EQ(max.join(manager.match_id), "");
        manager.send_start_now();
        step(30);
        // No game scene is opened here, so the setup of the match is filled in by hand.
        setup->mode = GameSetup::ONLINE;
        setup->local_seat = manager.local_seat;
        change.equip_done.connect([this] { done++; });
        change.changed.connect([this](const std::string& refusal) { refused = refusal; });
    }

    // Signs in with a device of its own, which makes it a different player on the same back end.
    Client max{network->back_end(), token_of(network->back_end(), "the device of Max")};
    LookChange& change = tree.root().add<LookChange>();
    int done = 0;
    std::string refused;
};

}

TEST_F(WardrobeInMatch, ChangesAreLimitedByTheBackEnd)
{
    // `ask` returns an empty text if the request is accepted, otherwise the reason for the player
    // to read. A second request is refused while the first one is running.
    EXPECT_EQ(change.ask("skin", "skin_phare"), "");
    EXPECT_EQ(change.ask("skin", "skin_tortue"), "Changement en cours…");
    step(30);
    EXPECT_EQ(done, 1);
    EXPECT_EQ(worn->get_equipped_id("skin"), "skin_phare");
    EXPECT_EQ(text_in(max.heard(MatchOp::LOADOUT_CHANGED), "skin"), "skin_phare");
    // Two changes remain after the first and one after the second, so a match allows three.
    EXPECT_EQ(change.changes_left(), 2);
    EXPECT_EQ(change.ask("skin", ""), "Encore 20 s avant le prochain changement.");
    EXPECT_EQ(change.ask("die", "die_kiwi"), "")
        << "dice can be changed at any time, as the other players don't see them";
    // No step was needed: the die is changed without waiting for an answer.
    EXPECT_EQ(done, 2);

    // 21 seconds, just past the wait of 20.
    step(21 * 60);
    // The reply takes 9 seconds, longer than the client waits, so the request is reported as
    // failed before it arrives.
    network->delay = 9;
    EXPECT_EQ(change.ask("skin", "skin_tortue"), "");
    step(9 * 60);
    EXPECT_EQ(refused, "Le serveur n'a pas répondu. Réessaie dans un instant.");
    network->delay = 0;
    step(10 * 60);
    EXPECT_EQ(worn->get_equipped_id("skin"), "skin_tortue") << "the reply came late, but counts";
    // The late reply puts the skin on and uses up a change, but `equip_done` isn't sent again for
    // a request that was already reported as failed.
    EXPECT_EQ(done, 2);
    EXPECT_EQ(change.changes_left(), 1);
}

TEST_F(WardrobeInMatch, ShowsYardsThatOtherPlayersChange)
{
    std::string heard;
    service<YardSkinManager>().seat_skin_changed.connect(
        [&](int seat, const std::string& id) { heard += std::to_string(seat) + id + " "; });
    network->back_end().part<Economy>().pay(max.user_id, {.item = "yard_feu"}, "test", "gift");
    // Sends the wish as the other player's client would, so the local player hears of it through
    // the match.
    max.wish(MatchOp::INTENT_LOADOUT_CHANGE, {{"yard", "yard_feu"}});
    step(10);
    // Seat and id are joined without a space: seat 2, then "yard_feu".
    EXPECT_EQ(heard, "2yard_feu ");
    EXPECT_EQ(worn->get_id_for_seat("yard", 2), "yard_feu");
    // The look of another seat must not end up among the player's own items.
    EXPECT_EQ(worn->get_equipped_id("yard"), "");
}

TEST_F(WardrobeInMatch, ShowsWhenTheNextChangeIsAllowed)
{
    auto& sheet = tree.root().add<WardrobeSheet>();
    // Looked up anew on each call, so no reference is kept while the sheet changes.
    const auto button = [&]() -> Button& { return *sheet.find<Button>("EquipButton"); };
    // Does nothing if no cell has the id. An empty id picks the plain pawn.
    const auto choose = [&](const std::string& id) {
        for (CollectionCell* cell : sheet.all<CollectionCell>())
            if (cell->item_id() == id)
                cell->press();
    };
    sheet.open();
    step(30);
    EXPECT_EQ(sheet.all<CollectionCell>().front()->item_id(), "") << "the plain pawn, which the player wears";
    EXPECT_EQ(button().text(), "Porté");
    choose("skin_car");
    EXPECT_EQ(button().text(), "Verrouillé");
    EXPECT_EQ(sheet.find<Label>("LookSource")->text(), "Verrouillé · Boutique, 80 gemmes");
    choose("skin_phare");
    button().press();
    // The text changes with the press itself, before the back end has answered.
    EXPECT_EQ(button().text(), "Changement…");
    step(30);
    EXPECT_FALSE(sheet.is_open()) << "it closes after the change";

    sheet.open();
    choose("");
    // At most half a second has passed since the change, and the remaining time is rounded up to
    // 20.
    EXPECT_EQ(button().text(), "Dans 20 s");
    EXPECT_TRUE(button().is_disabled());
    step(16 * 60);
    // 16 of the 20 seconds are over. The next 5 bring it to 21, and the button is free again.
    EXPECT_EQ(button().text(), "Dans 4 s");
    step(5 * 60);
    EXPECT_EQ(button().text(), "Équiper");
    EXPECT_EQ(sheet.find<Label>("Hint")->text(), "2 changements restants");
    setup->spectating = true;
    // Closed first, because the check for spectators shows when the sheet is opened.
    sheet.close();
    sheet.open();
    EXPECT_FALSE(sheet.is_open()) << "spectators can't change their looks";
}
