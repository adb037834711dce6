/*
 * Plays the wheel of fortune through its screen, against a back end that runs within the test. A
 * press starts a spin, the back end chooses the prize, and the screen turns the wheel to the
 * matching slice and then reveals it. The tests interrupt this path by leaving the screen, cutting
 * the network or losing replies, and check that neither a spin nor a prize is lost. Forced results
 * need the back end's development mode.
 */
#include "game/belongings/economy/open.h"
#include "game/belongings/economy/rewarded_ads.h"
#include "game/belongings/looks/open.h"
#include "game/belongings/shop/open.h"
#include "game/connections/online/session/network_manager.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/prizes/season/open.h"
#include "game/prizes/wheel/fortune_wheel_screen.h"
#include "game/prizes/wheel/open.h"
#include "game/shared/goods/looks.h"
#include "game/table/nameplate/open.h"
#include "server/configuration/configuration.h"
#include "server/host/host.h"
#include "server/wheel/fortune_wheel.h"
#include "tests/home/menus/desk.h"

namespace {

// Stands in for video ads: `watch` waits `length` seconds, then reports `is_watched`. Tests change
// the length to end a film early or leave the screen meanwhile.
struct Films : Object, RewardedAds {
    Task<bool> watch(Reward) override
    {
        co_await seconds(length);
        co_return is_watched;
    }
    double length = 15;
    bool is_watched = true;
};

/// Returns a back end in development mode, which allows forcing results.
std::shared_ptr<BackEnd> make_back_end()
{
    auto back_end = std::make_shared<BackEnd>(ServerSettings{.is_development = true});
    open_modules(*back_end);
    return back_end;
}

/// A player at the wheel, with two spins.
struct WheelScreenTest : Desk {
    WheelScreenTest() : Desk(make_back_end())
    {
        for (const auto open : {open_economy, open_nameplate, open_looks, open_shop, open_season, open_wheel})
            open(tree);
        for (const Good& sticker : StickerCatalog::shared().all()) // as the stickers' own module does
            IconCatalog::add_picture(sticker.id, "pictures/reactions/" + sticker.id + ".png");
        tree.provide_service<RewardedAds>(films);
        // The session is given time to get ready before the screen opens, since the wheel comes
        // from the back end.
        service<NetworkManager>().ensure_online_ready_async();
        step(30);
        hold({390, 844});
        enter();
    }
    void enter()
    {
        go(FortuneWheelScreen::SCENE);
        step(30);
    }
    FortuneWheelScreen& screen() { return dynamic_cast<FortuneWheelScreen&>(*tree.current_scene()); }
    const FortuneWheelDefinition::Segment& under_pointer()
    {
        const WheelView& view = screen().wheel_view();
        // The slice is read from the view, so it is what the player sees. A negative index becomes
        // a huge one and makes `at` throw.
        return view.get_definition()->segments.at(std::size_t(view.index_under_pointer()));
    }
    Button* button(std::string_view text)
    {
        for (Button* button : screen().all<Button>())
            if (button->text() == text && button->is_shown())
                return button;
        return nullptr;
    }
    bool says(std::string_view text)
    {
        return std::ranges::any_of(screen().all<Label>(),
            [&](const Label* label) { return label->is_shown() && label->text().find(text) != std::string::npos; });
    }
    /// Runs until the wheel has reached that state.
    void wait_for(FortuneWheelScreen::State state)
    {
        // The number of steps is limited, so a wheel that gets stuck fails the test instead of
        // hanging it.
        for (int i = 0; i < 1200 && screen().state() != state; i++)
            step(1);
        EXPECT_EQ(screen().state(), state);
    }
    BackEnd& back_end() { return network->back_end(); }

    Films films;
    static FortuneWheelManager& wheel() { return service<FortuneWheelManager>(); }
};

}

TEST_F(WheelScreenTest, TheWheelStopsOnThePrize)
{
    wheel().debug_grant_spins_async(30);
    step(30);
    for (const char* forced : {"RARE", "EPIC", "EPIC", "SUPER_RARE", "JACKPOT", "COMMON", "RARE"}) {
        SCOPED_TRACE(forced);
        wheel().debug_force_next = forced;
        std::optional<WheelResult> won;
        Object ear;
        // The result is kept to compare the slice with what the manager announced. `ear` is
        // declared after `won` and therefore destroyed before it.
        wheel().spin_resolved.connect(&ear, [&](const WheelResult& result) { won = result; });
        // The caption differs after the first spin, so both are tried.
        Button* again = button("Tourner encore");
        (again ? again : button("TOURNER"))->press();
        step(10);
        EXPECT_TRUE(button("BONNE CHANCE !"));
        wait_for(FortuneWheelScreen::SUSPENSE);
        ASSERT_TRUE(won);
        EXPECT_EQ(under_pointer().id, won->segment_id);
        // The jackpot slice is exempt because it may already show the next item instead of the one
        // just won.
        EXPECT_TRUE(under_pointer().jackpot || under_pointer().reward == won->reward);
        wait_for(FortuneWheelScreen::REVEAL);
        step(250);
        EXPECT_TRUE(says(won->reward.display_name()));
    }
}

/// The player can't go back while the wheel is turning. If the game ends then, the prize is shown again, once.
TEST_F(WheelScreenTest, UnseenPrizesAreShownLater)
{
    wheel().debug_force_next = "EPIC";
    button("TOURNER")->press();
    step(60);
    // Going back is ignored while the wheel turns, so the screen must still be in its landing
    // state.
    service<NavStack>().back_requested();
    step(10);
    ASSERT_EQ(screen().state(), FortuneWheelScreen::LANDING);

    // Replacing the scene stands for the game ending in mid-spin. The prize is already won but
    // stays listed as unrevealed until the wheel has shown it.
    tree.change_scene(std::make_unique<Control>());
    step(10);
    EXPECT_EQ(wheel().unrevealed_transactions().size(), 1u);
    // Nothing is pressed after entering again: the screen replays the unseen prize by itself, and
    // that must empty the list.
    enter();
    wait_for(FortuneWheelScreen::SUSPENSE);
    EXPECT_TRUE(under_pointer().jackpot);
    wait_for(FortuneWheelScreen::REVEAL);
    step(150);
    EXPECT_TRUE(says("Ta récompense t'attend !"));
    EXPECT_TRUE(says(find_good("sticker_slippers")->display_name))
        << "the wheel already shows the next item in that slice";
    EXPECT_TRUE(wheel().unrevealed_transactions().empty());
    button("Tourner encore")->press();
    step(30);
    EXPECT_TRUE(button("BONNE CHANCE !"));
}

TEST_F(WheelScreenTest, AVideoGivesASpin)
{
    back_end().part<FortuneWheel>().reset(service<NetworkManager>().get_user_id());
    films.length = 1; // shorter than the back end requires
    button("Vidéo : +1 tour (1/1)")->press();
    step(20);
    EXPECT_EQ(screen().state(), FortuneWheelScreen::AD);
    wait_for(FortuneWheelScreen::IDLE);
    // The two spins from the start and the one from the video make three.
    EXPECT_TRUE(says("3 tours disponibles"));
    EXPECT_TRUE(says("Gratuit · vidéo ×1"));
    EXPECT_TRUE(button("Vidéos du jour épuisées")->is_disabled());
}

/// For example, the player accepts an invitation when the video has run for long enough.
TEST_F(WheelScreenTest, AVideoGivesItsSpinEvenIfTheScreenIsGone)
{
    films.length = 6;
    button("Vidéo : +1 tour (1/1)")->press();
    step(60);
    tree.change_scene(std::make_unique<Control>());
    step(600);
    // The manager is asked because the screen is gone, so the credit can't depend on the screen
    // surviving until the film ends.
    EXPECT_EQ(wheel().get_wheel()->spins_of("ad"), 1);
}

TEST_F(WheelScreenTest, ExplainsWhyTheWheelCannotBeSpun)
{
    const LogCapture quiet([](LogLevel, const std::string&) { }); // silences messages about lost connections
    network->set_cut(true);
    button("TOURNER")->press();
    for (int i = 0; i < 3000 && !says("Connexion impossible."); i++)
        step(1);
    EXPECT_TRUE(says("Vérifie ton réseau et réessaie."));
    EXPECT_TRUE(button("HORS LIGNE")->is_disabled());
    button("OK")->press();
    step(30);
    // The retry is pressed while the network is still cut, and the connection returns right after.
    // The loop accepts either caption, as the screen may be spinning or ready by then.
    button("Réessayer")->press();
    network->set_cut(false);
    for (int i = 0; i < 600 && !button("BONNE CHANCE !") && !button("TOURNER"); i++)
        step(1);
    // One of the two spins is left, so the failed attempt and its retry cost a single spin
    // together.
    EXPECT_TRUE(says("1 tour disponible"));
}

TEST_F(WheelScreenTest, ShowsWhyTheWheelIsDisabled)
{
    back_end().part<Configuration>().switch_off("fortune_wheel", "La roue prend l'air.");
    // The manager is called directly, and stepping the tree lets its task finish. The back end's
    // own message must replace the general one for this error.
    const auto spun = wheel().spin_async();
    while (spun.is_running())
        step();
    EXPECT_EQ(wheel().error_message(spun.result().error), "La roue prend l'air.");
}

TEST_F(WheelScreenTest, APrizeArrivesEvenIfRepliesAreLost)
{
    const LogCapture quiet([](LogLevel, const std::string&) { }); // silences messages about lost replies
    Object ear;
    // The handler is called for each request and loses only the answers to spins. The back end
    // still carries out the spin, while other calls get through.
    network->requested.connect(&ear, [this](const HttpRequest& request) {
        network->lost_answers = request.address.ends_with("rpc_fortune_wheel_spin") ? 1 : 0;
    });
    button("TOURNER")->press();
    tree.run_for(65);
    ASSERT_TRUE(button("OK")) << "the player is told that there is no connection";
    button("OK")->press();
    // Answers to spins are still being lost, so the prize must reach the screen through another
    // call.
    tree.run_for(45);
    EXPECT_TRUE(says("Ta récompense t'attend !"));
}
