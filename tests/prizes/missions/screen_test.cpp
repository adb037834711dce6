/*
 * Checks what the player sees of missions and rewards: the missions screen, the badges on the home
 * screen, the messages during a match and the doubled reward after it. The fixture brings a player
 * online with one finished mission, and the tests report further progress through the tracker's
 * signal instead of playing. They then let the tree run, because claims, refreshes and messages
 * take time, and compare rows, notices and coins. Rewards that don't come from missions are put
 * straight into the simulated back end's books and reach the player with a refresh.
 */
#include "game/belongings/economy/economy_manager.h"
#include "game/belongings/economy/open.h"
#include "game/belongings/economy/rewarded_ads.h"
#include "game/connections/online/session/network_manager.h"
#include "game/interface/display/notices.h"
#include "game/interface/navigation/nav_badges.h"
#include "game/ludo/match/turns/turn_manager.h"
#include "game/prizes/missions/mission_event_tracker.h"
#include "game/prizes/missions/mission_feedback_layer.h"
#include "game/prizes/missions/mission_notice.h"
#include "game/prizes/missions/missions_screen.h"
#include "game/prizes/missions/open.h"
#include "game/prizes/season/open.h"
#include "game/table/feedback/game_toast_layer.h"
#include "game/table/victory/match_progress.h"
#include "game/table/victory/match_rewards.h"
#include "server/economy/economy.h"
#include "server/matches/match_extra.h"
#include "server/season/season_pass.h"
#include "tests/home/menus/desk.h"

namespace {

// Keeps the latest notice as "title: body" instead of showing it, so a test can compare the whole
// text at once.
struct Heard : Notices {
    void notify_local(const std::string& title, const std::string& body, const std::string&) override
    {
        last = title + ": " + body;
    }
    std::string last;
};

/// A player who is online. Matches against the computer are simulated.
struct Rewards : Desk {
    Rewards()
    {
        open_economy(tree);
        open_season(tree);
        open_missions(tree);
        tree.provide_service<Notices>(heard);
        service<NetworkManager>().ensure_online_ready_async();
        // Signing in runs in the background and needs this time before the tests can use the
        // player's id.
        step(30);
        // Completes the mission against the computer, so a reward worth 6 coins and 15 XP is
        // waiting in each test.
        count("ai_matches_played", 1);
        hold({390, 844});
    }
    // Emits the tracker's signal directly, without a match and without changing the tracker's own
    // totals. The amount is also passed as the new total.
    static void count(const char* stat, int how_many)
    {
        service<MissionEventTracker>().stat_changed.emit(stat, how_many, how_many);
    }
    // In the order of the current scene, so the tests pick rows by position and check the title
    // where it matters.
    std::vector<MissionRow*> rows() const { return tree.current_scene()->all<MissionRow>(); }
    static std::string title(const MissionRow& row) { return row.find<Label>("TitleLabel")->text(); }

    Heard heard;
};

}

TEST_F(Rewards, AreClaimedInTheirRowWhichThenMovesToTheEnd)
{
    go(MissionsScreen::SCENE);
    // The reference stays valid while the row moves, which lets the test recognise it at the end
    // of the list.
    MissionRow& row = *rows().at(7);
    EXPECT_EQ(title(row), "Défie l'ordinateur");
    EXPECT_EQ(row.card_state(), ClaimRow::CLAIMABLE);
    EXPECT_LE(row.interface_rect().end().y, 844) << "the screen has scrolled to it";
    // Gives the first row some progress, but not enough for a reward. Its claim is then requested
    // anyway and must leave the coins at 100.
    count("captures", 1);
    step(2);
    rows().at(0)->claim_pressed.emit(); // there is no reward yet
    step(60);
    EXPECT_EQ(service<EconomyManager>().get_coins(), 100);

    // The answer is lost and the row pressed twice, so there are two ways to be paid twice. The
    // coins must end at 106.
    network->lost_answers = 1;
    row.press();
    row.press();
    step(40 * 60);
    EXPECT_EQ(service<EconomyManager>().get_coins(), 106);
    EXPECT_EQ(heard.last, "Mission accomplie: +6 pièces · +15 XP");
    // Compares addresses: the same row has moved to the end, rather than a new one being built
    // there.
    EXPECT_EQ(rows().back(), &row);
    EXPECT_EQ(row.card_state(), ClaimRow::CLAIMED);
    EXPECT_EQ(tree.current_scene()->find<Button>("CoinPill")->text(), "106");
}

TEST_F(Rewards, StayAndExplainWhyClaimingFailed)
{
    go(MissionsScreen::SCENE);
    MissionRow& other = *rows().at(2);
    EXPECT_EQ(title(other), "Capture 3 pions");
    // The goal of three captures is reached, yet the row keeps running until a match has been
    // played to its end.
    count("captures", 3);
    step(2);
    EXPECT_EQ(other.card_state(), ClaimRow::RUNNING) << "no match has ended yet";
    EXPECT_EQ(other.find<Label>("SubtitleLabel")->text(), "Encore une partie jusqu'au bout");

    // Enough failing answers that repeated attempts can't get through either.
    network->answers.resize(100, {503});
    MissionRow& row = *rows().at(7);
    row.press();
    step(400);
    EXPECT_EQ(heard.last, "Réclamation impossible: Réessaie dans un instant.");
    EXPECT_EQ(row.card_state(), ClaimRow::CLAIMABLE);
    // After the failure, the button has to be back so that the player can try again.
    EXPECT_TRUE(row.find<Button>("ClaimButton")->is_shown());
}

TEST_F(Rewards, AMissionWithoutCoinsOnlySaysWhereItCounts)
{
    open("a");
    // There is an item but no coins, so the line below the title must not mention an amount such
    // as 0.
    const MissionDefinition mission{.reward_item_id = "id_badge_filet"};
    auto& row = tree.current_scene()->add<MissionRow>();
    row.setup({&mission});
    EXPECT_EQ(row.find<Label>("SubtitleLabel")->text(), "En ligne");
}

TEST_F(Rewards, GiftsAreListedAboveTheMissions)
{
    const std::string player = service<NetworkManager>().get_user_id();
    auto& books = network->back_end().part<Economy>();
    books.grant(player, {.gems = 1, .item = "skin_tortue"}, "Merci !", "test", "present");
    service<EconomyManager>().refresh_async();
    step(30);
    go(MissionsScreen::SCENE);
    // Searches the scene again at each call, because the claimed gift's row is gone afterwards and
    // a stored pointer would outlive it.
    const auto presents = [&] { return tree.current_scene()->all<GrantClaimStrip>()[0]->all<ClaimRow>(); };
    // Stops the test here if the gift is missing, as the next step uses the first row.
    ASSERT_EQ(presents().size(), 1u);
    presents()[0]->press();
    step(30);
    EXPECT_EQ(heard.last, "Récompense reçue: +1 gemme · Skin · Tortue");
    EXPECT_TRUE(presents().empty());
    EXPECT_TRUE(books.owns(player, "skin_tortue"));
}

TEST_F(Rewards, AreCountedOnTheHomeScreen)
{
    // The one reward is the mission completed by the fixture.
    EXPECT_EQ(NavBadges::rewards_count(), 1);
    network->back_end().part<Economy>().pay(service<NetworkManager>().get_user_id(), {.xp = 140}, "test", "experience");
    service<EconomyManager>().refresh_async();
    step(30);
    EXPECT_EQ(NavBadges::rewards_count(), 3) << "two tiers of the pass can be claimed";
    EXPECT_EQ(service<MatchProgress>().current_pass_tier(), 2);

    // Starts at the old value and changes with the signal alone, so the test fails if the badge
    // isn't told about the claim.
    int shown = 3;
    service<WaitingRewards>().changed.connect([&] { shown = NavBadges::rewards_count(); });
    // Claims tier 1 in the back end, behind the game's back. The player learns of it through the
    // refresh.
    network->back_end().part<SeasonPass>().claim(
        service<NetworkManager>().get_user_id(), *PassTierCatalog::shared().find(1), false);
    service<EconomyManager>().refresh_async();
    step(30);
    EXPECT_EQ(shown, 2) << "the player has claimed one on another device";
}

// In a match ----------------------------------------------------------------------------------------------------------

TEST(MissionFeedback, AppearsHalfwayAndShortlyBeforeTheEnd)
{
    using Thresholds = std::vector<int>;
    // The messages come at half and at four fifths of the goal, rounded: for 6, that is 3 and 5,
    // from 4.8. A goal of 3 is too short for any message.
    for (const auto& [target, thresholds] :
        {std::pair(3, Thresholds{}), {4, {2, 3}}, {5, {3, 4}}, {6, {3, 5}}, {10, {5, 8}}, {20, {10, 16}}})
        EXPECT_EQ(MissionFeedbackLayer::thresholds_for(target), thresholds) << target;
    // From 4 to 6 the count passes 5. From 5 to 7 it passes nothing, as 5 was reached before, and
    // the result is 0. From 2 to 9 it passes both, and the later one, 8, wins.
    for (const auto& [before, now, crossed] : {std::tuple(4, 6, 5), {7, 9, 8}, {5, 7, 0}, {2, 9, 8}})
        EXPECT_EQ(MissionFeedbackLayer::crossed_threshold(before, now, 10), crossed);
    const auto headline = [](int count, int threshold) {
        return MissionProgressChip::threshold_headline({nullptr, count, 10}, threshold);
    };
    // What remains is worked out from the count and not from the threshold: at 6 of 10, four are
    // missing, although the threshold was 5.
    EXPECT_EQ(headline(6, 5), "MOITIÉ FAITE — ENCORE 4");
    EXPECT_EQ(headline(9, 8), "PLUS QU'UNE !");
    EXPECT_EQ(headline(8, 8), "PLUS QUE 2");
}

TEST_F(Rewards, AreAnnouncedOneAtATimeMostImportantFirst)
{
    setup->mode = GameSetup::ONLINE;
    const int active = service<TurnManager>().active_player();
    // Makes it another player's turn, because messages are held back during the player's own.
    setup->local_seat = active + 1;
    open("a");
    auto& toasts = tree.current_scene()->add<GameToastLayer>();
    toasts.add<MissionFeedbackLayer>(toasts);
    const auto shown_titles = [&] {
        std::vector<std::string> titles;
        for (const MissionNotice* notice : toasts.all<MissionNotice>())
            titles.push_back(notice->all<Label>()[0]->text());
        return titles;
    };
    using Titles = std::vector<std::string>;
    // Passes half of a goal of 250, which is 125, and leaves 120 to go.
    count("distance_moved", 130);
    tree.run_for(0.4);
    EXPECT_EQ(shown_titles(), Titles()) << "more progress may follow shortly";
    tree.run_for(0.5);
    EXPECT_EQ(shown_titles(), Titles{"MOITIÉ FAITE — ENCORE 120"});

    // Two missions are completed within the short waiting time, so they share one message.
    count("barriers_created", 2);
    count("captures", 3);
    tree.run_for(0.5);
    EXPECT_EQ(shown_titles(), Titles{"DOUBLE MISSION"}) << "it replaces the message before";
    // This completion has to wait until the double message has had its time. It is still hidden
    // after 1 second and visible after another 2.5.
    count("pawns_finished", 3);
    tree.run_for(1);
    EXPECT_EQ(shown_titles(), Titles{"DOUBLE MISSION"});
    tree.run_for(2.5);
    EXPECT_EQ(shown_titles(), Titles{"MISSION ACCOMPLIE"});
    tree.run_for(4);

    // Now it is the player's turn, and the message stays hidden even though 5 seconds pass.
    setup->local_seat = active;
    count("pawns_spawned", 4);
    tree.run_for(5);
    EXPECT_EQ(shown_titles(), Titles()) << "no messages during the player's own turn";
    setup->local_seat = active + 1;
    // The waiting message appears with this signal itself, as the tree doesn't run before the
    // check.
    service<GameEvents>().turn_ended.emit(active, active + 1);
    EXPECT_EQ(shown_titles(), Titles{"MISSION ACCOMPLIE"});
    tree.run_for(4);

    count("six_count", 20);
    // The match ends before the waiting time is over, so the pending message is dropped.
    service<GameEvents>().match_context_ended.emit(Seats{0, 2}, 1, 0, 0, 30);
    tree.run_for(1);
    EXPECT_EQ(shown_titles(), Titles()) << "the result screen shows this progress";
}

// After a match -------------------------------------------------------------------------------------------------------

namespace {

// Stands in for the advertisements and reports whether one was watched to the end, here with
// success.
struct Ads : Object, RewardedAds {
    Task<bool> watch(Reward) override { co_return is_watched; }
    bool is_watched = true;
};

}

TEST_F(Rewards, OfAMatchAreDoubledOnceForAnAdvertisement)
{
    auto& rewards = service<MatchRewards>();
    const std::string player = service<NetworkManager>().get_user_id();
    BackEnd& back_end = network->back_end();
    const MatchFacts match{.id = "m", .players = {{.user_id = player, .place = 1, .turns = 20}}};
    // Tells the back end's parts directly that the match has ended, which pays the 40 coins for
    // it.
    for (MatchExtra* extra : back_end.all<MatchExtra>())
        extra->ended(match);
    step(5);
    EXPECT_FALSE(rewards.get_pending_reward()) << "the match was played on another device";
    // Ties the match to this device. From here on, its reward is offered for doubling.
    service<NetworkManager>().set_match_start({{"match_id", "m"}});
    EXPECT_EQ(rewards.get_pending_reward()->base_coins, 40);
    EXPECT_EQ(rewards.get_double_bonus_coins(), 0) << "no advertisement is available";
    Ads ads;
    // The bonus depends on this service: it is 0 before and equals the base reward of 40
    // afterwards.
    tree.provide_service<RewardedAds>(ads);
    EXPECT_EQ(rewards.get_double_bonus_coins(), 40);
    // The task is kept while the tree runs, so that its result can be read afterwards.
    const auto claim = rewards.claim_doubled_reward_async();
    step(30);
    EXPECT_TRUE(claim.result());
    EXPECT_EQ(rewards.get_double_bonus_coins(), 0);
    // The 100 coins from the beginning, 40 for the match and 40 for the advertisement.
    EXPECT_EQ(service<EconomyManager>().get_coins(), 180);
}
