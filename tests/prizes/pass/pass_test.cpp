/*
 * Tests the season pass from the player's side, with a back end behind the screen. The fixture
 * signs in and opens the modules; earn() then pays on the back end and has the device fetch its
 * new state. Tests press buttons or tiles, step on until requests and animations are through, and
 * compare the French texts, the states of tiles, the coins and the notices. Since presses don't
 * wait for their effect, the steps between a press and a check are needed.
 */
#include "game/belongings/economy/economy_manager.h"
#include "game/belongings/economy/open.h"
#include "game/belongings/economy/player_customization_manager.h"
#include "game/belongings/looks/open.h"
#include "game/belongings/shop/open.h"
#include "game/connections/online/session/network_manager.h"
#include "game/interface/display/notices.h"
#include "game/prizes/pass/battle_pass_screen.h"
#include "game/prizes/pass/hex_tier_badge.h"
#include "game/prizes/pass/open.h"
#include "game/prizes/pass/pass_texts.h"
#include "game/prizes/season/open.h"
#include "game/table/nameplate/open.h"
#include "server/economy/economy.h"
#include "server/season/season_pass.h"
#include "tests/home/menus/desk.h"

namespace {

// Keeps notices as "title: body" in the order they came, so that a test can check their number as
// well as their text.
struct Heard : Notices {
    void notify_local(const std::string& title, const std::string& body, const std::string&) override
    {
        all.push_back(title + ": " + body);
    }
    std::vector<std::string> all;
};
using Told = std::vector<std::string>;

/// A player on the season pass, with 100 coins.
struct Pass : Desk {
    Pass()
    {
        open_economy(tree);
        open_nameplate(tree);
        open_looks(tree);
        open_shop(tree);
        open_season(tree);
        open_pass(tree);
        tree.provide_service<Notices>(heard);
        // The task isn't awaited; the steps after it give the sign-in time to finish, which earn()
        // needs for the user id.
        service<NetworkManager>().ensure_online_ready_async();
        step(30);
        hold({390, 844});
    }
    void earn(const Worth& worth)
    {
        // The number gives each payment a reference of its own, so that two equal payments in one
        // test remain distinct.
        books().pay(service<NetworkManager>().get_user_id(), worth, "test", std::to_string(++number));
        // The payment bypasses the device, which shows the new worth only after a refresh.
        service<EconomyManager>().refresh_async();
        step(30);
    }
    Economy& books() { return network->back_end().part<Economy>(); }
    // Tiers count from 1, but the cells from 0, so this relies on the cells being in the order of
    // their tiers.
    PassTierCell& cell(int tier) const { return *tree.current_scene()->all<PassTierCell>().at(std::size_t(tier - 1)); }
    RewardTile& tile(int tier, bool premium = false) const { return cell(tier).tile(premium); }
    std::string shown_coins() const { return part<Button>("CoinPill").text(); }
    Button& button(std::string_view text) const
    {
        // The text must match as a whole, and hidden buttons don't count. As a missing button
        // throws, a test can also check that one is gone.
        for (Button* button : tree.current_scene()->all<Button>())
            if (button->text() == text && button->is_shown())
                return *button;
        throw std::runtime_error("there is no button " + std::string(text));
    }
    bool says(std::string_view text) const
    {
        // Unlike button(), this accepts a part of a label's text.
        return std::ranges::any_of(tree.current_scene()->all<Label>(),
            [&](const Label* label) { return label->is_shown() && label->text().find(text) != std::string::npos; });
    }

    Heard heard;
    int number = 0;
};

}

TEST_F(Pass, ScrollsToTheCurrentTier)
{
    go(BattlePassDoor::SCENE);
    EXPECT_TRUE(says("Palier 0 sur 30 · 0 / 60 XP"));
    EXPECT_TRUE(says("SUIVANT · encore 60 XP"));
    EXPECT_FALSE(says("VOUS ÊTES ICI"));
    // 2400 XP lie within tier 14, and the next one begins at 2550, hence the 150 XP still missing.
    earn({.xp = 2400});
    EXPECT_TRUE(says("Palier 14 sur 30 · 2\u00a0400 / 2\u00a0550 XP"));
    const Rect track = cell(14).above<ScrollView>()->interface_rect();
    EXPECT_NEAR(cell(14).center().x, track.center().x, 1) << "the track has scrolled to the current tier";
    EXPECT_TRUE(says("SUIVANT · encore 150 XP"));
    // Adds to the 2400 XP from before, which makes 10'870, more than the whole track needs.
    earn({.xp = 8470});
    EXPECT_TRUE(says("Palier 30 sur 30 · piste complète"));
    EXPECT_FALSE(says("SUIVANT"));
    EXPECT_TRUE(says("PRESTIGE 0"));
}

TEST_F(Pass, ShowsBothButtonsWholeOnPhonesInLandscape)
{
    // Something must be claimable, or the button that claims everything wouldn't be there.
    earn({.xp = 240});
    go(BattlePassDoor::SCENE);
    for (const float camera : {0.f, 44.f})
        for (const Vec2 window : {Vec2(640, 360), {740, 360}, {800, 360}, {844, 390}}) {
            hold(window);
            // Keeps the camera's width free on both sides: a window of 640 with a camera of 44
            // leaves 552 in the middle. The left button must begin after the first margin, and the
            // right one end before the second.
            device.script().safe_area = {{camera, 0}, window - Vec2(2 * camera, 0)};
            device.announce();
            step(2);
            EXPECT_GE(button("TOUT RÉCUPÉRER").interface_rect().position.x, camera) << window.x;
            EXPECT_LE(button("500 · PASSER PREMIUM").interface_rect().end().x, window.x - camera) << window.x;
        }
}

TEST_F(Pass, ATileShowsItsState)
{
    // 240 XP reach tier 3 but not tier 4, which needs 110 more, so it begins at 350.
    earn({.xp = 240});
    go(BattlePassDoor::SCENE);
    EXPECT_EQ(tile(3).state(), RewardTile::CLAIMABLE);
    EXPECT_EQ(tile(4).state(), RewardTile::LOCKED);
    EXPECT_EQ(tile(3, true).state(), RewardTile::LOCKED) << "premium";
    // The star sets a reward as the goal, so it is shown only on tiles that are still locked.
    const auto stars = [&](const RewardTile& tile) { return tile.all<IconButton>().at(0); };
    EXPECT_FALSE(stars(tile(3))->is_visible());
    EXPECT_TRUE(stars(tile(3, true))->is_visible());
    stars(tile(4))->press();
    EXPECT_TRUE(says("OBJECTIF · Palier 4 · Tortue têtue · encore 110 XP"));

    tile(3).press();
    // The second press comes before the first has been answered. It must not claim again: there is
    // one notice, and 100 coins become 120.
    tile(3).press();
    step(240);
    EXPECT_EQ(tile(3).state(), RewardTile::CLAIMED);
    EXPECT_EQ(shown_coins(), "120");
    EXPECT_EQ(heard.all, Told{"Palier 3 réclamé: +20 pièces"});
}

TEST_F(Pass, BothRewardsOfATierCanBeClaimed)
{
    // The gems pay for premium and the XP reach tier 14, so both of its tiles can be claimed.
    earn({.gems = 500, .xp = 2270});
    service<BattlePassManager>().unlock_premium_async();
    step(30);
    go(BattlePassDoor::SCENE);
    tile(14).press();
    // Pressed while the first claim is still under way. Both must be paid: 100 + 30 + 30 = 160
    // coins.
    tile(14, true).press();
    step(300);
    EXPECT_EQ(shown_coins(), "160");
    EXPECT_EQ(heard.all, (Told{"Palier 14 réclamé: +30 pièces", "Palier 14 réclamé: +30 pièces"}));
}

TEST_F(Pass, ARewardClaimedOnAnotherDeviceIsNotAnnouncedAgain)
{
    earn({.xp = 140});
    go(BattlePassDoor::SCENE);
    const PassTierDefinition& first = *PassTierCatalog::shared().find(1);
    // Claims on the back end alone, so the device still takes the tile for claimable. Its own
    // claim then brings no second payment and no notice, but the tile and the 20 coins are brought
    // up to date.
    network->back_end().part<SeasonPass>().claim(service<NetworkManager>().get_user_id(), first, false);
    tile(1).press();
    step(60);
    EXPECT_EQ(heard.all, Told());
    EXPECT_EQ(tile(1).state(), RewardTile::CLAIMED);
    EXPECT_EQ(shown_coins(), "120");
}

TEST_F(Pass, AFailedRequestChangesNothing)
{
    earn({.xp = 240});
    go(BattlePassDoor::SCENE);
    // Prepares enough failures to outlast repeated attempts. Clearing the list further down brings
    // the real answers back.
    network->answers.resize(100, {503});
    tile(1).press();
    step(400);
    EXPECT_EQ(heard.all, Told{"Récupération impossible: Réessaie dans un instant."});
    EXPECT_EQ(tile(1).state(), RewardTile::CLAIMABLE);
    // The tile must be free again after the failure, as the player is told to try once more.
    EXPECT_FALSE(tile(1).is_disabled());
    network->answers.clear();
    tile(1).press();
    step(240);
    EXPECT_EQ(shown_coins(), "120");
}

TEST_F(Pass, RevealsRareRewardsOneByOne)
{
    earn({.xp = 1320});
    go(BattlePassDoor::SCENE);
    auto& spotlight = *tree.current_scene()->all<RewardSpotlightModal>().at(0);
    // Both rewards are claimed at once, but the spotlight must show the second only after the
    // first has been dealt with.
    tile(5).press();
    tile(10).press();
    step(120);
    ASSERT_TRUE(spotlight.is_visible());
    EXPECT_TRUE(says("Menthe à l'eau"));
    spotlight.primary_button()->press();
    step(60);
    EXPECT_EQ(heard.all.back(), "Équipé: Menthe à l'eau");
    EXPECT_TRUE(spotlight.is_visible());
    EXPECT_TRUE(says("Bain d'indigo"));
    // Closing the spotlight doesn't equip anything, so the die from the first reward stays in use.
    spotlight.dismiss();
    step(60);
    EXPECT_FALSE(spotlight.is_visible());
    EXPECT_EQ(service<PlayerCustomizationManager>().get_equipped_id("die"), "die_menthe");
}

TEST_F(Pass, AllRewardsCanBeClaimedTogether)
{
    // 1120 XP reach nine tiers, and without premium each has one reward. Their 80 coins raise 100
    // to 180.
    earn({.xp = 1120});
    go(BattlePassDoor::SCENE);
    button("TOUT RÉCUPÉRER").press();
    step(400);
    EXPECT_EQ(heard.all, Told{"9 récompenses récupérées: +80 pièces · 5 objets"});
    EXPECT_EQ(shown_coins(), "180");
    // With nothing left to claim, the button disappears.
    EXPECT_THROW(button("TOUT RÉCUPÉRER"), std::runtime_error);

    using Places = std::vector<PassRewardPlace>;
    const auto best = BattlePassScreen::best_spotlight_claim;
    // Only some tiers deserve the spotlight. Among those that do, the highest wins, and premium
    // wins within the same tier.
    EXPECT_EQ(best({{1, false}, {2, false}}), std::nullopt);
    EXPECT_EQ(best({{5, false}, {10, false}, {10, true}}), (PassRewardPlace{10, true}));
    EXPECT_EQ(best(Places{{30, false}, {30, true}}), (PassRewardPlace{30, true}));
    EXPECT_EQ(claim_all_title(1), "1 récompense récupérée");
    // Only claimed rewards are named and summed up; failed ones are merely counted.
    EXPECT_EQ(claim_all_summary({.claimed = {{2, false}, {3, false}}, .failed = {{4, false}}, .coins = 20}),
        "+20 pièces · Ardoise · 1 à réessayer");
}

TEST_F(Pass, PremiumIsBoughtForGems)
{
    // One gem less than the price, so the purchase must stop before anything is paid.
    earn({.gems = 499});
    go(BattlePassDoor::SCENE);
    // Buying takes two presses, the second one to confirm, and the dialog needs time to open in
    // between.
    const auto buy = [&] {
        button("500 · PASSER PREMIUM").press();
        step(30);
        button("Acheter · 500").press();
        step(60);
    };
    buy();
    EXPECT_TRUE(says("Il te manque 1 gemme."));
    button("D'accord").press();
    step(30);
    earn({.gems = 1});
    network->answers.resize(100, {503});
    buy();
    step(400);
    EXPECT_EQ(heard.all, Told{"Achat impossible: Réessaie dans un instant."})
        << "the player has enough gems, but there is no connection";
    network->answers.clear();
    buy();
    EXPECT_TRUE(button("PASS PREMIUM DÉBLOQUÉ").is_disabled());
    // Premium doesn't replace XP: without any, even the first tier stays locked.
    EXPECT_EQ(tile(1, true).state(), RewardTile::LOCKED);
}

TEST_F(Pass, ContinuesAfterTheLastTier)
{
    // 1250 XP beyond the track are two lots of 500 and 250 XP towards the third. Each lot brings
    // 40 coins, so 100 become 180.
    earn({.xp = 8470 + 1250});
    go(BattlePassDoor::SCENE);
    button("RÉCUPÉRER 2 LOTS · +80 PIÈCES").press();
    step(300);
    EXPECT_EQ(heard.all, Told{"Prestige 2: 2 lots · +80 pièces"});
    EXPECT_EQ(shown_coins(), "180");
    EXPECT_TRUE(says("Encore 250 XP pour le lot suivant (+40 pièces)"));
}

TEST(HexTierBadge, ShowsTheTiersAroundTheCurrentOne)
{
    using Hexagon = HexTierBadge::Hexagon;
    // Reduces a chain to its tiers, in the order of the hexagons. The current tier comes first.
    const auto tiers = [](float width, int tier) {
        std::vector<int> shown;
        for (const Hexagon& one : HexTierBadge::chain({width, 100}, tier, 30))
            shown.push_back(one.tier);
        return shown;
    };
    EXPECT_EQ(tiers(120, 0), std::vector<int>());
    EXPECT_EQ(tiers(120, 1), (std::vector<int>{1}));
    EXPECT_EQ(tiers(400, 1), (std::vector<int>{1, 2, 3, 4}));
    // After the last tier there is nothing to show, so the chain goes backwards instead.
    EXPECT_EQ(tiers(400, 30), (std::vector<int>{30, 29, 28}));
    const auto narrow = HexTierBadge::chain({200, 100}, 1, 30);
    EXPECT_FLOAT_EQ(narrow[0].left(), 0);
    for (const Vec2 on_home_screen : {Vec2{112, 56}, {120, 106}, {140, 124}}) {
        const Hexagon current = HexTierBadge::chain(on_home_screen, 14, 30)[0];
        EXPECT_GE(current.left(), 0);
        EXPECT_LE(current.right(), on_home_screen.x + 1); // else it would be cut off
    }
}
