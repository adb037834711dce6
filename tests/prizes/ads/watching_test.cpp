/*
 * Plays advertisements from the offer to the reward, and checks what the player sees, is told and
 * is paid. A test starts one with a button or with RewardedAds::watch, lets time pass with
 * run_for, closes it with press_corner and then compares coins, energy and notices. Closing too
 * early must pay nothing, so the time between opening and closing decides the result. The Studio
 * tests at the end replace the advertising network with Broadcaster, whose loading time, film
 * length and failures are set by each test.
 */
#include "engine/ui/layer.h"
#include "engine/ui/widgets/label.h"
#include "game/belongings/economy/energy_manager.h"
#include "game/belongings/economy/energy_panel.h"
#include "game/belongings/shop/open.h"
#include "game/belongings/shop/purchase_modals.h"
#include "game/belongings/shop/shop_item_card.h"
#include "game/belongings/shop/shop_screen.h"
#include "game/prizes/ads/watching/ad_corner.h"
#include "game/prizes/ads/watching/ad_network.h"
#include "game/prizes/ads/watching/rewarded_ad_broker.h"
#include "game/table/sound/audio_manager.h"
#include "game/table/sound/open.h"
#include "game/table/victory/match_rewards.h"
#include "server/matches/match_extra.h"
#include "tests/engine/film/made_film.h"
#include "tests/prizes/ads/cinema.h"

// Watches the same campaign twice. The first time it is closed after about 1 second, below the 3
// seconds that poster asks for, and pays nothing. The second time it is closed after 3.1 seconds
// and pays the 20 coins.
TEST_F(Cinema, PaysCoinsForCompletelyWatchedAdvertisements)
{
    go(MainMenu::SCENE);
    publish({poster("a", {{"click_url", "https://example.com"}})});
    auto& economy = service<EconomyManager>();
    const int before = economy.get_coins();
    press("CoffreTile");
    EXPECT_TRUE(view().is_presenting());
    EXPECT_EQ(ads->get_stats("a").impressions, 1);
    // Going back must not close the advertisement: its link is still pressed below.
    nav->back_requested();
    view().find<Button>("LearnMore")->press();
    // The second press must neither open the page again nor count as another click.
    view().find<Button>("LearnMore")->press();
    EXPECT_EQ(device.opened, std::vector<std::string>{"https://example.com"});
    tree.run_for(1);
    press_corner(); // before the minimum time
    step(30);
    EXPECT_FALSE(view().is_presenting());
    EXPECT_EQ(economy.get_coins(), before);

    press("CoffreTile");
    tree.run_for(3.1);
    EXPECT_TRUE(view().is_presenting()) << "it stays open until the player closes it";
    press_corner();
    step(60);
    EXPECT_EQ(economy.get_coins(), before + 20);
    EXPECT_EQ(notices.told, std::vector<std::string>{"Récompense obtenue +20 pièces"});
    EXPECT_EQ(ads->get_stats("a").completions, 1);
    EXPECT_EQ(ads->get_stats("a").clicks, 1);
    EXPECT_FALSE(tree.root().all<RewardedAdModal>().at(0)->is_visible());
}

/// The reward is paid once, as soon as the connection is back.
TEST_F(Cinema, PaysIfTheConnectionWasLostAtTheEnd)
{
    go(MainMenu::SCENE);
    const LogCapture unheard([](LogLevel, const std::string&) { });
    // The first round loses answers to ad_complete and pays 20 coins, the second loses answers to
    // ad_begin and pays 2. The order matters, because the first payment is the larger one.
    for (const auto& [call, coins] : {std::pair("ad_complete", 20), {"ad_begin", 2}}) {
        SCOPED_TRACE(call);
        const int before = service<EconomyManager>().get_coins();
        press("CoffreTile");
        tree.run_for(5.5);
        {
            Object ear;
            // Each request sets the count anew, so that only answers to the chosen call are lost.
            // The structured binding is copied into a variable of the lambda's own.
            network->requested.connect(&ear, [&, call = call](const HttpRequest& request) {
                network->lost_answers = request.address.ends_with(call) ? 1 : 0;
            });
            press_corner();
            tree.run_for(0.5);
            EXPECT_EQ(list_in(*user_folder().read_json("economy_cache.json"), "unpaid_ads").size(), 1u)
                << "it is saved, in case the game ends now";
            tree.run_for(60);
        }
        EXPECT_EQ(notices.told.back(), "Pas de connexion Les pièces arrivent quand tu es en ligne.");
        // The first round brings the payment. The second reconnects once more and must find the
        // same balance, which proves that nothing is paid twice.
        for (int times = 0; times < 2; times++) {
            network->end_sockets();
            tree.run_for(60);
            EXPECT_EQ(service<EconomyManager>().get_coins(), before + coins);
        }
    }
}

/// The connection itself was not lost, so no signal reports that it is back.
TEST_F(Cinema, PaysSoonAfterAFailedRequest)
{
    go(MainMenu::SCENE);
    const LogCapture unheard([](LogLevel, const std::string&) { });
    // A refusal can also arrive with status 200. It has to be tried again just like a 503.
    const HttpReply too_much{200, R"({"ok": false, "error": "rate_limited"})"};
    for (const auto& [answers, coins] :
        {std::pair(std::deque<HttpReply>{{503}, {503}, {503}}, 20), {std::deque<HttpReply>{too_much}, 2}}) {
        const int before = service<EconomyManager>().get_coins();
        press("CoffreTile");
        tree.run_for(5.5);
        // Set right before the advertisement is closed, so that the failures meet the requests
        // made at its end and not those made at its start.
        network->answers = answers;
        press_corner();
        tree.run_for(10);
        EXPECT_EQ(notices.told.back(), "Pas de connexion Les pièces arrivent quand tu es en ligne.");
        // No socket is ended here, unlike in the test above, so the payment has to come from a
        // later attempt that the game makes by itself.
        tree.run_for(60);
        EXPECT_EQ(service<EconomyManager>().get_coins(), before + coins);
    }
}

// Watches nine advertisements to the end, which are all paid, though the last brings only 2 coins.
// The tenth press opens nothing and tells the player to come back tomorrow.
TEST_F(Cinema, OffersNoCoinsOnceTheDailyLimitIsReached)
{
    go(MainMenu::SCENE);
    for (int i = 0; i < 9; i++) {
        press("CoffreTile");
        tree.run_for(5.5);
        press_corner();
        tree.run_for(100);
    }
    // One notice for each round shows that none was paid silently and none gave two messages.
    EXPECT_EQ(notices.told.size(), 9u);
    EXPECT_EQ(notices.told.back(), "Récompense obtenue +2 pièces");
    press("CoffreTile");
    EXPECT_FALSE(view().is_presenting());
    EXPECT_EQ(notices.told.back(), "À demain ! Tu as vu toutes les pubs du jour.");
}

TEST_F(Cinema, ShowsNothingOfflineIfCoinsCannotBePaid)
{
    service<NetworkManager>().disconnect_all();
    // Enough refusals to keep the game from reconnecting during the 20 seconds below.
    network->refused_sockets = 100;
    const auto watched = service<RewardedAds>().watch(RewardedAds::COINS_TOPUP);
    tree.run_for(20);
    EXPECT_TRUE(watched.is_done() && !watched.result() && !view().is_presenting());
    ASSERT_EQ(notices.told.size(), 1u);
    EXPECT_TRUE(notices.told[0].starts_with("Pas de connexion"));
}

// Breaks two campaigns in different ways, one by its picture and one by its film. The player must
// still see something each time and get the reward, since the fault is not theirs.
TEST_F(Cinema, ShowsABuiltInPictureIfACampaignFails)
{
    // The film is cut before reel computes the hash, so its name fits the content and only playing
    // it can reveal the damage.
    Json broken = poster("broken"), film = reel(MadeFilm{.frames = 9}.make().substr(0, 4000));
    publish({broken, film});
    // Spoils the first file listed in the media folder. With the picture also gone from the site,
    // another download of it ends in a 404.
    user_folder().write("house_ads_media/" + media().front(), "no picture");
    site->files.erase("/ads/media/broken.png");
    const LogCapture unheard([](LogLevel, const std::string&) { });
    // Three rounds are more than there are campaigns, so at least one has to do without a campaign
    // not tried before.
    for (int i = 0; i < 3; i++) {
        const auto watched = service<RewardedAds>().watch(RewardedAds::ENERGY_TOPUP);
        tree.run_for(11);
        EXPECT_TRUE(view().is_presenting());
        press_corner();
        step(30);
        EXPECT_TRUE(watched.is_done() && watched.result());
        tree.run_for(130);
    }
}

TEST_F(Cinema, MusicPausesDuringFilmsWithSound)
{
    open_sound(tree);
    auto& audio = service<AudioManager>();
    // The campaign asks for a million seconds, but the film lasts only 2, and the countdown must
    // be limited to that.
    publish({reel(MadeFilm{.frames = 60}.make(), {{"min_watch_seconds", 1'000'000}})});
    const auto watched = service<RewardedAds>().watch(RewardedAds::WHEEL_SPIN);
    tree.run_for(0.5);
    EXPECT_TRUE(audio.is_music_silenced());
    EXPECT_EQ(view().find<HouseAdCountdownRing>("Ring")->seconds_left(), 2) << "the video is not longer";
    // A muted film leaves the music playing. The sound is turned on again below, so that the end
    // of the film has to bring the music back.
    view().find<Button>("Mute")->press();
    EXPECT_FALSE(audio.is_music_silenced());
    view().find<Button>("Mute")->press();
    // The 10 seconds away must not count. The player watches for 0.5 + 1.7 = 2.2 seconds, and the
    // statistics show about 2000 milliseconds, the length of the film.
    device.focus_lost.emit();
    tree.run_for(10);
    device.focus_gained.emit();
    tree.run_for(1.7);
    press_corner();
    step(2);
    EXPECT_TRUE(watched.is_done() && watched.result());
    EXPECT_FALSE(audio.is_music_silenced());
    EXPECT_NEAR(double(ads->get_stats("reel").watch_ms), 2000, 50);
}

// The focus is lost before the film is requested. The view opens, but its time stays at 0 for 10
// seconds and only starts to run when the player is back.
TEST_F(Cinema, FilmsWaitForPlayersWhoLeftBeforeTheyStarted)
{
    publish({reel(MadeFilm{.frames = 60}.make())});
    device.focus_lost.emit();
    const auto watched = service<RewardedAds>().watch(RewardedAds::COINS_TOPUP);
    tree.run_for(10);
    EXPECT_TRUE(view().is_presenting());
    EXPECT_EQ(view().watched_seconds(), 0);
    device.focus_gained.emit();
    tree.run_for(1);
    EXPECT_NEAR(view().watched_seconds(), 1, 0.1);
}

TEST_F(Cinema, RewardsEnergy)
{
    auto& energy = service<EnergyManager>();
    // Energy is spent first, and the amount is read afterwards, so the gain of 1 is counted from
    // the lowered value.
    energy.consume_for_match("a match");
    const int before = energy.get_energy();
    auto& panel = tree.root().add<Layer>(EnergyPanel::LAYER).add<EnergyPanel>();
    panel.open();
    step(20);
    panel.primary_button()->press();
    tree.run_for(5.5);
    EXPECT_EQ(Layer::of(view()), RewardedAdModal::LAYER) << "the advertisement covers the panel";
    press_corner();
    step(30);
    EXPECT_EQ(energy.get_energy(), before + 1);
    EXPECT_TRUE(panel.is_visible());
}

TEST_F(Cinema, RewardsEnergyEvenIfThePhoneIsRotated)
{
    open_shop(tree);
    hold({390, 844});
    go(ShopDoor::SCENE);
    auto& energy = service<EnergyManager>();
    energy.consume_for_match("a match");
    const int before = energy.get_energy();
    press("EnergyChip");
    tree.root().all<EnergyPanel>().at(0)->primary_button()->press();
    tree.run_for(1);
    EXPECT_TRUE(view().is_presenting());
    // Turns the screen after 1 second of watching. The time before and after the turn, 6 seconds
    // together, belongs to one viewing, and its reward must not get lost with the old layout.
    hold({844, 390});
    tree.run_for(5);
    press_corner();
    step(30);
    EXPECT_EQ(energy.get_energy(), before + 1);
}

// Reports a finished match straight to the back end instead of playing it. The game is then told
// the same match id, because the claim can only be paid for a match that both sides know.
TEST_F(Cinema, DoublesTheRewardOfAMatch)
{
    const MatchFacts match{
        .id = "m", .players = {{.user_id = service<NetworkManager>().get_user_id(), .place = 1, .turns = 20}}};
    for (MatchExtra* extra : network->back_end().all<MatchExtra>())
        extra->ended(match);
    step(5);
    service<NetworkManager>().set_match_start({{"match_id", "m"}});
    auto& rewards = service<MatchRewards>();
    const int before = service<EconomyManager>().get_coins();
    EXPECT_EQ(rewards.get_double_bonus_coins(), 40);
    // An attempt that is closed after 1 second gives false but must not use up the claim: the
    // second attempt pays the full 40 coins.
    auto claim = rewards.claim_doubled_reward_async();
    tree.run_for(1);
    press_corner();
    step(30);
    EXPECT_TRUE(claim.is_done() && !claim.result()) << "the player left before the end";
    claim = rewards.claim_doubled_reward_async();
    tree.run_for(5.5);
    press_corner();
    step(60);
    EXPECT_TRUE(claim.is_done() && claim.result());
    EXPECT_EQ(service<EconomyManager>().get_coins(), before + 40);
}

// Walks the whole way through the shop: tab, item, preview, confirmation, and then the message
// about missing coins, whose main button leads to an advertisement.
TEST_F(Cinema, IsOfferedInTheShopIfCoinsAreMissing)
{
    open_shop(tree);
    hold({390, 844});
    go(ShopDoor::SCENE);
    // Taken before the purchase starts. The modal belongs to the scene from the beginning and is
    // only made visible later, so the reference holds while the scene stays.
    auto& question = *tree.current_scene()->all<InsufficientBalanceModal>().at(0);
    tree.current_scene()->all<SegmentedTabs>().at(0)->find<Button>("Tab3")->press();
    for (ShopItemCard* card : tree.current_scene()->all<ShopItemCard>())
        if (card->item().id == "skin_chapeau") {
            card->press();
            break;
        }
    step(30);
    tree.current_scene()->all<CosmeticPreviewModal>().at(0)->primary_button()->press();
    step(30);
    // The confirmation is pressed only if it appears, so the test holds with or without that step.
    if (auto* sure = tree.current_scene()->all<PurchaseConfirmModal>().at(0); sure->is_visible())
        sure->primary_button()->press();
    step(60);
    ASSERT_TRUE(question.is_visible());
    question.primary_button()->press();
    step(60);
    EXPECT_TRUE(view().is_presenting());
}

TEST_F(Cinema, UsesTheAdvertisingNetworkWithoutOwnCampaigns)
{
    // No campaign is published, and without the built-in picture the game has nothing of its own
    // to show. That leaves the advertising network, which is offered in the modal first.
    ads->builtin_texture_path.clear();
    const LogCapture unheard([](LogLevel, const std::string&) { });
    auto& modal = *tree.root().all<RewardedAdModal>().at(0);
    const int before = service<EconomyManager>().get_coins();
    auto watched = service<RewardedAds>().watch(RewardedAds::COINS_TOPUP);
    step(30);
    EXPECT_EQ(modal.find<Label>("RewardLabel")->text(), "Regarde une pub pour gagner 20 pièces");
    // Going back in the offer declines it: the watch ends with false and the modal closes.
    nav->back_requested();
    step(30);
    EXPECT_TRUE(watched.is_done() && !watched.result() && !modal.is_visible());

    watched = service<RewardedAds>().watch(RewardedAds::COINS_TOPUP);
    step(30);
    modal.primary_button()->press();
    step(30);
    // Going back during the film must not end it, or the reward would be lost. Only the corner
    // closes it.
    nav->back_requested();
    tree.run_for(5);
    tree.root().all<AdCorner>().front()->press();
    tree.run_for(5);
    EXPECT_TRUE(watched.is_done() && watched.result());
    EXPECT_EQ(service<EconomyManager>().get_coins(), before + 20);
}

// Checks a change of screen at two moments: while an advertisement is visible, and while one is
// still being prepared. Both watches must end with false and leave nothing on the screen.
TEST_F(Cinema, ClosesWhenTheScreenChanges)
{
    const auto watched = service<RewardedAds>().watch(RewardedAds::ENERGY_TOPUP);
    step(30);
    EXPECT_TRUE(view().is_presenting());
    // The result is read without letting time pass, so the second watch has to be refused at once.
    EXPECT_FALSE(service<RewardedAds>().watch(RewardedAds::ENERGY_TOPUP).result()) << "only one at a time";
    go("a");
    EXPECT_TRUE(watched.is_done() && !watched.result());
    EXPECT_FALSE(view().is_presenting());

    service<NetworkManager>().disconnect_all();
    // The slow network keeps this watch waiting, so that the screen changes before anything can be
    // shown.
    network->delay = 1;
    const auto late = service<RewardedAds>().watch(RewardedAds::COINS_TOPUP);
    go("b");
    tree.run_for(10);
    EXPECT_TRUE(late.is_done() && !late.result()) << "no advertisement is shown over the next screen";
    EXPECT_FALSE(view().is_presenting());
}

// The network's advertisements ----------------------------------------------------------------------------------------

namespace {

/// An advertising network whose videos have any length and can fail.
struct Broadcaster : Object, AdNetwork {
    Task<bool> initialise(AdNetworkKeys, std::string) override { co_return true; }
    bool is_ready() const override { return has_film; }
    Task<bool> load() override
    {
        // Taken when the attempt starts, so the difference between two entries includes the time
        // the first one took to load.
        loads.push_back(Tree::current().clock().milliseconds());
        co_await seconds(load_seconds, Pace::REAL);
        // Decided after the wait, and kept as well as returned. A load of 50 seconds or more
        // counts as failed.
        co_return has_film = load_seconds < 50 && !fails;
    }
    Task<bool> show() override
    {
        // The film is used up as soon as it starts, so is_ready is false until another load
        // succeeds.
        has_film = false;
        co_await seconds(film_seconds, Pace::REAL);
        co_return true;
    }

    bool has_film = false, fails = false;
    double load_seconds = 0.5, film_seconds = 45;
    std::vector<std::int64_t> loads;
};

struct Studio : Cinema {
    Studio() { tree.provide_service<AdNetwork>(network); }
    RewardedAdBroker& broker() { return tree.root().add<RewardedAdBroker>(); }
    // Hides the inherited member of the same name: in Studio tests, network means the advertising
    // network and not the connection to the back end.
    Broadcaster network;
};

}

TEST_F(Studio, PaysForALongFilm)
{
    // The local variable hides the method of the same name, hence the explicit this. Each call
    // adds another broker to the tree, so a test should call it once.
    auto& broker = this->broker();
    const auto request = broker.request_ad();
    // A second request during the first is refused immediately, as its result is read without any
    // time passing.
    EXPECT_FALSE(broker.request_ad().result());
    // The film takes 45 seconds. After 40 the request must still be waiting and not have given up,
    // and after 50 it must have succeeded.
    tree.run_for(40);
    EXPECT_TRUE(request.is_running());
    tree.run_for(10);
    EXPECT_EQ(request.result(), true);
    EXPECT_TRUE(network.is_ready()) << "the next video is loaded";
}

TEST_F(Studio, ShowsTheNextFilmIfTheEndOfOneWasNotReported)
{
    ads->builtin_texture_path.clear();
    const LogCapture unheard([](LogLevel, const std::string&) { });
    auto& modal = *tree.root().all<RewardedAdModal>().at(0);
    // The first film is so long that its end is never reported. The watch must give up within 200
    // seconds, and the broker must then be able to show the next film, which pays normally.
    for (const double film_seconds : {1e6, 5.0}) {
        network.film_seconds = film_seconds;
        const auto watched = service<RewardedAds>().watch(RewardedAds::ENERGY_TOPUP);
        tree.run_for(1);
        modal.primary_button()->press();
        tree.run_for(200);
        EXPECT_TRUE(watched.is_done());
        EXPECT_EQ(watched.result(), film_seconds < 10);
    }
}

TEST_F(Studio, GivesUpIfTheNetworkHasNoFilms)
{
    network.fails = true;
    auto& broker = this->broker();
    tree.run_for(200);
    std::string pauses;
    // Whole seconds between the starts of two attempts. The division drops fractions, which hides
    // the half second each load takes. The pauses double up to 64 and add up to 190, so the next
    // attempt falls outside the 200 seconds.
    for (std::size_t i = 1; i < network.loads.size(); i++)
        pauses += fmt::format("{} ", (network.loads[i] - network.loads[i - 1]) / 1000);
    EXPECT_EQ(pauses, "2 4 8 16 32 64 64 ");
    const auto failed = broker.request_ad();
    tree.run_for(1);
    EXPECT_TRUE(failed.is_done() && !failed.result());
    // Loads now take 60 seconds. A request made then must be answered within 11 seconds instead of
    // waiting for them.
    network.load_seconds = 60;
    tree.run_for(130);
    const auto late = broker.request_ad();
    tree.run_for(11);
    EXPECT_TRUE(late.is_done() && !late.result());
}
