/*
 * Checks how missions count, reset and pay, by feeding hand-made match signals to a mission
 * manager and comparing the progress it reports. Online results also have to come from the
 * simulated back end, whose clock is set together with the player's. A typical test begins a
 * match, emits captures, rolls or pawn moves, ends the match and then reads a mission's count or
 * claims its reward. Restarting the manager or moving the clock between these steps shows what is
 * kept and what expires. The last test instead plays whole matches at a table of two players and
 * compares their counters with each other.
 */
#include "game/belongings/economy/economy_manager.h"
#include "game/prizes/missions/mission_evaluator.h"
#include "game/prizes/missions/mission_event_tracker.h"
#include "game/prizes/missions/mission_manager.h"
#include "game/prizes/season/battle_pass_manager.h"
#include "game/prizes/season/season_manager.h"
#include "server/economy/economy.h"
#include "server/missions/missions.h"
#include "tests/connections/online/match_table.h"
#include "tests/connections/online/online_game.h"

namespace {

constexpr std::int64_t HOUR = 3600;

/// A player on Wednesday, 6 January 2027, from noon on. The tests only emit the signals of matches.
struct MissionsGame : testing::Test {
    // The zone is one hour ahead of UTC, and set_time() relies on exactly that offset. The manager
    // is started last, when the services it works with are running.
    MissionsGame()
    {
        game.tree.clock().set_zone_minutes(60);
        set_time(12);
        game.tree.start_service<EconomyManager>();
        game.tree.start_service<SeasonManager>();
        game.tree.start_service<MissionEventTracker>();
        start();
    }
    // Replaces the mission manager as a restart of the game would, while the tracker, the economy
    // and the season keep running. A reference to the previous manager must not be used
    // afterwards, so the tests go through the missions member.
    void start()
    {
        game.tree.run_for(0.1);
        if (missions)
            missions->queue_free();
        missions = &game.tree.start_service<MissionManager>();
    }
    /// Sets the player's clock, in hours since the beginning of that day.
    void set_time(double hours)
    {
        // Day 20,824 after the Unix epoch is 6 January 2027, and the hour taken off turns the
        // player's time into UTC. With 24.5, the player reads 00:30 on Thursday while it is still
        // 23:30 on Wednesday in UTC. The back end gets the same moment, so that both sides agree
        // on the time.
        const auto now = std::int64_t((20'824 * 24 + hours - 1) * HOUR * 1000);
        game.tree.clock().set_unix_milliseconds(now);
        game.network.back_end().clock.set_unix_milliseconds(now);
    }
    // Announces a match with the player on seat 0. The setup is filled in before the signal, so
    // listeners that read it find the kind of the new match. Calling this again without end()
    // stands for leaving the first match.
    void begin(OnlineMatchType::Kind kind, bool spectating = false)
    {
        setup.mode = GameSetup::ONLINE;
        setup.local_seat = 0;
        setup.online_match_type = kind;
        setup.spectating = spectating;
        game.events.match_context_started.emit(setup.mode, setup.win_mode(), 2, Seats{0}, Seats{});
    }
    // The victim sits opposite: seat 0 captures from seat 2 and the other way round. This works
    // for these two seats, as seat 1 would capture from itself.
    void capture(int seat, int pawn_id = 0)
    {
        Pawn captor{}, victim{};
        captor.id = pawn_id;
        captor.player = std::int8_t(seat);
        victim.player = std::int8_t(2 - seat);
        game.events.pawn_captured.emit(victim, captor);
    }
    // A pawn of the player's seat. The serial ties its appearance to a move that can later be
    // confirmed or undone; -1 stands for no such move.
    static ShownPawn shown(int pawn_id, int serial = -1)
    {
        ShownPawn pawn;
        pawn.id = pawn_id;
        pawn.player = 0;
        pawn.held_serial = serial;
        return pawn;
    }
    void go_online()
    {
        EXPECT_TRUE(game.done(game.manager->ensure_online_ready_async()));
        game.tree.run_for(1);
    }
    /// Ends the match. For an online match, the back end first reports that it counts, unless the other players had
    /// left.
    void end(int place = 1, int captures = 0, int pawns_lost = 0, bool others_left = false)
    {
        // Without a signed-in player there is nobody to report, so an offline match ends with the
        // local signal alone. Matches against the computer skip this step as well.
        if (const std::string player = game.manager->get_user_id();
            setup.mode == GameSetup::ONLINE && !player.empty()) {
            // The number of turns is what tells the two cases apart: 3 for a match the others have
            // left, 30 for one that counts.
            game.network.back_end().part<Missions>().ended(
                {.id = "told", .players = {{.user_id = player, .place = place, .turns = others_left ? 3 : 30}}});
            // Gives the report time to reach the player before the match ends locally.
            game.tree.run_for(0.5);
        }
        // The signal takes the lost pawns before the captures, the reverse of this method's
        // parameters.
        game.events.match_context_ended.emit(Seats{0, 2}, place, pawns_lost, captures, 30);
    }
    // Plays and wins a match against the computer players on the given seats. The callback runs
    // between the start and the end, for things that happen during the match.
    void play_computer(const Seats& seats = {1}, const std::function<void()>& meanwhile = [] { })
    {
        setup.mode = GameSetup::VS_COMPUTER;
        setup.player_count = 2;
        setup.player_types = {GameSetup::HUMAN, GameSetup::AI, GameSetup::AI, GameSetup::AI};
        game.events.match_context_started.emit(setup.mode, setup.win_mode(), 2, Seats{0}, seats);
        meanwhile();
        end();
    }
    // Returns -1 for a mission that isn't active, so a test expecting 0 fails if the mission is
    // missing.
    int count(const char* id)
    {
        for (const auto& progress : missions->get_active_missions())
            if (progress.mission->id == id)
                return progress.count;
        return -1;
    }

    OnlineGame game;
    // Taken from the game's tree, so it has to be declared after the game.
    GameSetup& setup = game.tree.start_service<GameSetup>();
    // Null until the constructor calls start(), which therefore checks it before freeing a
    // manager.
    MissionManager* missions = nullptr;
};

}

TEST_F(MissionsGame, CountOnlyMatchesOfTheirKind)
{
    go_online();
    begin(OnlineMatchType::RANKED);
    capture(0);
    capture(2);
    // Seat 2 rolls two sixes at once, and both are counted.
    game.events.dice_outcome.emit(2, DieValues{6, 6}, 12, 2, true, true);
    end(2);
    EXPECT_EQ(count("daily_capture"), 1);
    EXPECT_EQ(count("daily_six"), 2) << "sixes of all seats count";
    EXPECT_EQ(count("daily_play"), 1);
    EXPECT_EQ(count("season_ranked_5"), 1);
    EXPECT_EQ(count("weekly_friends"), 0);
    EXPECT_EQ(count("weekly_win"), 0);

    // The second argument makes the player a spectator, so neither the capture nor the end may add
    // to the counts above.
    begin(OnlineMatchType::QUICK, true);
    capture(0);
    end();
    EXPECT_EQ(count("daily_capture"), 1) << "watching a match doesn't count";
    play_computer();
    // Still 1 from the ranked match: the match against the computer adds to weekly_computer but
    // not to weekly_play.
    EXPECT_EQ(count("weekly_play"), 1);
    EXPECT_EQ(count("weekly_computer"), 1);
}

TEST_F(MissionsGame, TheWeakestComputerPlayerDecidesTheDifficulty)
{
    // Listed by seat. Seat 0 belongs to the player, so its RANDOM entry must not make a match
    // count as easy.
    setup.ai_difficulties = {
        AiDifficulty::RANDOM, AiDifficulty::GREEDY, AiDifficulty::HEURISTIC, AiDifficulty::HEURISTIC};
    // Seat 1 is GREEDY and seat 2 HEURISTIC, so the match is rated as GREEDY and misses the harder
    // mission.
    play_computer({1, 2});
    EXPECT_EQ(count("computer_10"), 1);
    EXPECT_EQ(count("computer_hard_20"), 0);
    // With seat 2 alone, the weakest opponent is HEURISTIC, and the match counts for both
    // missions.
    play_computer({2});
    EXPECT_EQ(count("computer_hard_20"), 1);
    // The player's own seat is handed over during the match. The total for computer_10 therefore
    // stays at 2, from the two matches before.
    play_computer({2}, [&] {
        setup.hand_seat_to_ai(0, AiDifficulty::HEURISTIC);
        game.events.seat_handed_to_ai.emit(0, AiDifficulty::HEURISTIC);
    });
    EXPECT_EQ(count("computer_10"), 2) << "the computer has finished the match on its own";
}

TEST_F(MissionsGame, UndoneMovesDoNotCount)
{
    begin(OnlineMatchType::PRIVATE);
    // Two pawns appear in moves 7 and 8. Neither counts until its move is confirmed.
    game.events.pawn_spawned.emit(shown(1, 7));
    game.events.pawn_spawned.emit(shown(2, 8));
    EXPECT_EQ(count("daily_spawn"), 0);
    game.events.move_confirmed.emit(7);
    UndoRecord undone;
    undone.serial = 8;
    game.events.move_undone.emit(undone);
    // The confirmation of move 8 comes after it was undone and must find nothing left to count, so
    // the result is 1 and not 2.
    game.events.move_confirmed.emit(8);
    EXPECT_EQ(count("daily_spawn"), 1);
}

TEST_F(MissionsGame, GoalsForOneMatchAreResetWithTheNextUntilTheyAreReached)
{
    go_online();
    begin(OnlineMatchType::QUICK);
    // The id of the capturing pawn matters here, because the mission follows one pawn from its
    // capture to its finish.
    capture(0, 3);
    EXPECT_EQ(count("hunter"), 1);
    begin(OnlineMatchType::QUICK); // the player has left the first match
    EXPECT_EQ(count("hunter"), 0);
    // The id -1 means that no pawn made the capture. Pawn 3 finishes next, but its own capture
    // belonged to the match that was left, so the count stays at 0.
    capture(0, -1);
    game.events.pawn_finished.emit(shown(3));
    EXPECT_EQ(count("hunter"), 0) << "a mine made the capture";
    capture(0, 1);
    // Pawn 1 has begun the sequence, so this capture by pawn 2 neither adds a step nor takes over.
    // When pawn 2 finishes, the count stays at 1; when pawn 1 does, it becomes 2.
    capture(0, 2);
    game.events.pawn_finished.emit(shown(2));
    EXPECT_EQ(count("hunter"), 1) << "the sequence belongs to the pawn that has begun it";
    game.events.pawn_finished.emit(shown(1));
    EXPECT_EQ(count("hunter"), 2);
    EXPECT_FALSE(missions->is_claimable("hunter")) << "only once the match has been played to its end";
    end(1, 4);
    EXPECT_TRUE(missions->is_claimable("hunter"));
    EXPECT_TRUE(missions->is_claimable("season_bold"));
    EXPECT_TRUE(missions->is_claimable("flawless"));
    // A weaker match follows, with second place and a lost pawn. It may reset unfinished goals,
    // but not those reached and still unclaimed.
    begin(OnlineMatchType::QUICK);
    capture(2);
    end(2, 1, 1);
    for (const char* id : {"hunter", "season_bold", "flawless"})
        EXPECT_TRUE(missions->is_claimable(id)) << id << ": the player may claim the reward later";
}

TEST_F(MissionsGame, AreResetDailyAndWeekly)
{
    go_online();
    begin(OnlineMatchType::QUICK);
    end();
    // Six minutes before midnight, so the restarted manager is still in the same day.
    set_time(23.9);
    start();
    EXPECT_EQ(count("daily_play"), 1) << "the progress is kept after a restart";
    set_time(24);
    // Nothing has run since the clock was moved, so the new day has to be noticed when the
    // missions are read.
    EXPECT_EQ(count("daily_play"), 0);
    EXPECT_EQ(count("weekly_play"), 1);
    end(); // a match that continued past midnight
    EXPECT_EQ(count("daily_play"), 1);
    // Five days after Wednesday is Monday, when the weekly missions begin anew. The season's
    // mission keeps both matches.
    set_time(5 * 24);
    EXPECT_EQ(count("weekly_play"), 0) << "Monday";
    EXPECT_EQ(count("season_play_10"), 2);
}

TEST_F(MissionsGame, ADayBeginsOnceEvenIfTheDeviceSleptOverMidnight)
{
    go_online();
    set_time(24 + 8); // the timers stood still while the device slept
    int updates = 0;
    // Connected after the clock was moved, so the one update expected below is the one for the new
    // day.
    missions->missions_updated.connect([&] { updates++; });
    game.tree.run_for(61);
    EXPECT_EQ(updates, 1) << "open screens are told about the new missions";
    begin(OnlineMatchType::QUICK);
    end();
    EXPECT_TRUE(missions->is_claimable("daily_play"));
    // Longer than the twelve hours from noon to midnight, so a timer set before the sleep would
    // run out by now. For the player it is about 21:00 on the same day, and the finished mission
    // must not be reset a second time.
    game.tree.step(13 * HOUR);
    EXPECT_TRUE(missions->is_claimable("daily_play"));
}

TEST_F(MissionsGame, BadLuckLowersTheGoal)
{
    // Reads the current goal, which may be lower than the 100 in the mission's name. It returns 0
    // if the mission isn't active.
    const auto target = [&] {
        for (const auto& progress : missions->get_active_missions())
            if (progress.mission->id == "double_six_100")
                return progress.target_count;
        return 0;
    };
    game.tree.run_for(20);
    start();
    // The goal drops by one for each full week without a double six: 15 days contain two weeks, so
    // 100 becomes 98.
    set_time(12 + 15 * 24);
    EXPECT_EQ(target(), 98) << "the goal gets smaller even if there was never a double six";
    const auto roll = [&](int times) {
        while (times-- > 0)
            game.events.dice_outcome.emit(0, DieValues{6, 6}, 12, 2, true, true);
    };
    begin(OnlineMatchType::QUICK);
    // One double six ends the bad luck, and the goal returns to 100 at once. Eight days later, one
    // full week has passed and it is 99.
    roll(1);
    EXPECT_EQ(target(), 100);
    set_time(12 + 23 * 24);
    EXPECT_EQ(target(), 99);

    // Together with the first roll, this makes 98 double sixes, two short of the restored goal.
    roll(97);
    EXPECT_EQ(target(), 100);
    // Seventeen days after the last roll, the goal has fallen by two to 98, which the count has
    // already reached. The next roll would normally raise it to 100 again, but a completed mission
    // keeps its goal.
    set_time(12 + 40 * 24);
    EXPECT_EQ(target(), 98);
    roll(1);
    EXPECT_EQ(target(), 98) << "the mission is completed, and stays so";
}

TEST_F(MissionsGame, AnEasierMissionIsOfferedToStuckPlayers)
{
    game.tree.run_for(20);
    start();
    // Two days without progress are not enough for a suggestion; three days and an hour are.
    set_time(12 + 2 * 24);
    EXPECT_EQ(missions->get_suggested_alternative("season_capture_150"), "");
    set_time(12 + 3 * 24 + 1);
    EXPECT_EQ(missions->get_suggested_alternative("season_capture_150"), "season_capture_50");
    EXPECT_EQ(missions->get_suggested_alternative("season_capture_50"), "") << "there is no easier mission";
    begin(OnlineMatchType::QUICK);
    // A single capture is progress, so the player is no longer stuck and the suggestion
    // disappears.
    capture(0);
    EXPECT_EQ(missions->get_suggested_alternative("season_capture_150"), "");
}

TEST_F(MissionsGame, CountersContinueAfterARestart)
{
    // Restarts the tracker as well. The old one is freed and the tree runs before its successor
    // starts, and the manager follows once the new tracker exists.
    const auto restart = [&] {
        service<MissionEventTracker>().queue_free();
        game.tree.run_for(0.1);
        game.tree.start_service<MissionEventTracker>();
        start();
    };
    for (int match = 1; match <= 2; match++) {
        begin(OnlineMatchType::RANKED);
        capture(0);
        // Fetched anew in each round, because restart() frees the tracker it refers to.
        const auto& tracker = service<MissionEventTracker>();
        // The session's count starts again with each match, while the stored total grows to 1 and
        // then 2. The progress of the mission follows the total.
        EXPECT_EQ(tracker.get_session_stat("captures"), 1);
        EXPECT_EQ(tracker.get_stat("captures@ranked"), match);
        EXPECT_EQ(MissionEvaluator::progress_for(*MissionCatalog::shared().find("daily_capture"), tracker), match);
        restart();
    }
    // Both values are invalid: one is negative, the other a list. One capture afterwards must give
    // 1, not -4 from the stored number or 3 from the earlier total.
    user_folder().write("stats.json", "{\"stats\": {\"captures\": -5, \"moves\": []}}");
    restart();
    begin(OnlineMatchType::QUICK);
    capture(0);
    EXPECT_EQ(service<MissionEventTracker>().get_stat("captures"), 1);
}

TEST_F(MissionsGame, ContinueFromOlderFiles)
{
    game.tree.run_for(11); // otherwise, the current state would be saved over the older file
    user_folder().write("missions.json",
        R"({"version": 1, "missions": {"daily_capture": {"period": "2027-01-06", "count": 1, "moved_at": 1799200000}}})");
    start();
    // The stored period is the current day, so the capture is added to the stored count of 1.
    begin(OnlineMatchType::QUICK);
    capture(0);
    EXPECT_EQ(count("daily_capture"), 2);
}

TEST_F(MissionsGame, AClaimThatSignsThePlayerInIsNew)
{
    play_computer();
    // The player isn't signed in yet, so the claim has to do this itself. It must still report a
    // new payment rather than one made before.
    const auto claim = game.done(missions->claim_reward_async("daily_computer"));
    EXPECT_TRUE(claim.ok && claim.is_new);
}

TEST_F(MissionsGame, ArePaidOnceDespiteConnectionErrors)
{
    auto& pass = game.tree.start_service<BattlePassManager>();
    EXPECT_TRUE(game.done(game.manager->ensure_online_ready_async()));
    game.tree.run_for(1);
    play_computer();
    // The first answer is lost, so the player can't tell whether the back end has paid. Repeating
    // the claim must still pay once: 100 coins become 106, not 112.
    game.network.lost_answers = 1;
    const auto claim = game.done(missions->claim_reward_async("daily_computer"));
    EXPECT_TRUE(claim.ok && claim.is_new);
    EXPECT_EQ(service<EconomyManager>().get_coins(), 106);
    EXPECT_EQ(pass.get_current_xp(), 15);
    EXPECT_FALSE(missions->is_claimable("daily_computer"));
    EXPECT_EQ(game.done(missions->claim_reward_async("daily_computer")).error, "not_eligible");

    // It is 00:30 for the player but 23:30 of the previous day in UTC. The back end has to accept
    // the claim as belonging to the player's new day.
    set_time(24.5);
    play_computer();
    EXPECT_TRUE(missions->is_claimable("daily_computer")) << "a new day for the player, though not yet in UTC";
    EXPECT_TRUE(game.done(missions->claim_reward_async("daily_computer")).is_new);
    // Playing again on a day already paid must not make the mission claimable a second time.
    play_computer();
    EXPECT_FALSE(missions->is_claimable("daily_computer"));
    set_time(48);
    play_computer();
    // The claim fails without a connection, and the mission must stay claimable so that the player
    // can try again.
    game.network.set_cut(true);
    EXPECT_FALSE(game.done(missions->claim_reward_async("daily_computer"), 200).ok);
    EXPECT_TRUE(missions->is_claimable("daily_computer"));
}

TEST_F(MissionsGame, RewardsAreShownOnlyOncePaid)
{
    go_online();
    // The number of matches still to be played to the end before a mission can be paid, or -1 if
    // the mission isn't active.
    const auto matches_left = [&](const char* id) {
        for (const auto& progress : missions->get_active_missions())
            if (progress.mission->id == id)
                return progress.matches_left;
        return -1;
    };
    const auto play = [&](bool others_left) {
        begin(OnlineMatchType::PRIVATE);
        for (int i = 0; i < 3; i++)
            capture(0);
        end(1, 3, 0, others_left);
    };
    // The others leave, so the match itself doesn't count. Its three captures do, but their reward
    // waits for one match that counts.
    play(true);
    EXPECT_EQ(count("daily_play"), 0);
    EXPECT_EQ(count("first_win"), 0);
    EXPECT_EQ(count("daily_capture"), 3);
    EXPECT_EQ(matches_left("daily_capture"), 1);
    EXPECT_EQ(matches_left("daily_computer"), 0) << "the back end doesn't see matches against the computer";
    play(false);
    int paid = 0;
    for (const auto& progress : missions->get_active_missions())
        if (progress.is_claimable()) {
            EXPECT_TRUE(game.done(missions->claim_reward_async(progress.mission->id)).ok) << progress.mission->id;
            paid++;
        }
    EXPECT_GE(paid, 5);

    // This is 36 seconds before midnight, so the 60 seconds run below lead into the next day. Both
    // matches before that still belong to the old day.
    set_time(23.99);
    start();
    play(true);
    play_computer();
    game.network.set_cut(true);
    game.tree.run_for(60);
    EXPECT_EQ(count("daily_capture"), 0);
    begin(OnlineMatchType::PRIVATE);
    for (int i = 0; i < 3; i++)
        capture(0);
    EXPECT_EQ(matches_left("daily_capture"), 1) << "yesterday's match no longer counts";
}

TEST_F(MissionsGame, AreKeptForEachPlayer)
{
    play_computer();
    EXPECT_TRUE(game.done(game.manager->signup_email_async("zoe@example.com", "12345678")).ok);
    EXPECT_EQ(count("weekly_computer"), 1) << "no other player was signed in before";
    // The second match is played while signed in, which brings this player's count to 2.
    play_computer();
    EXPECT_TRUE(game.done(game.manager->ensure_online_ready_async()));
    EXPECT_TRUE(game.done(missions->claim_reward_async("daily_computer")).ok);

    game.done(game.manager->logout_async());
    EXPECT_EQ(count("weekly_computer"), 0);
    EXPECT_TRUE(game.done(game.manager->signup_email_async("ines@example.com", "12345678")).ok);
    play_computer();
    game.done(game.manager->logout_async());
    // Played while nobody is signed in. The logins below must not take it over, so the counts stay
    // at 2 and 1 instead of 3 and 2.
    play_computer();
    start(); // restarts the game, too

    EXPECT_TRUE(game.done(game.manager->login_email_async("zoe@example.com", "12345678")).ok);
    EXPECT_EQ(count("weekly_computer"), 2);
    EXPECT_FALSE(missions->is_claimable("daily_computer"));
    EXPECT_TRUE(game.done(game.manager->login_email_async("ines@example.com", "12345678")).ok);
    EXPECT_EQ(count("weekly_computer"), 1);
    EXPECT_TRUE(missions->is_claimable("daily_computer"));
}

TEST_F(MissionsGame, AreNotSavedAfterSigningOut)
{
    EXPECT_TRUE(game.done(game.manager->signup_email_async("zoe@example.com", "12345678")).ok);
    play_computer();
    game.done(game.manager->logout_async());
    user_folder().remove("missions.json"); // the logout deletes all files of the player
    start(); // ends the game
    // Lets the replaced manager finish. It must not write the player's progress back on its way
    // out.
    game.tree.run_for(0.1);
    EXPECT_FALSE(user_folder().exists("missions.json"));
}

TEST_F(MissionsGame, ThePassClaimsReachedTiersAndKeepsThreeWishes)
{
    auto& pass = game.tree.start_service<BattlePassManager>();
    EXPECT_TRUE(game.done(game.manager->ensure_online_ready_async()));
    game.tree.run_for(1);
    const std::string player = game.manager->get_user_id();
    auto& books = game.network.back_end().part<Economy>();
    // The XP are written as 350, where tier 4 begins, plus 60, half of the way to tier 5. With 499
    // gems, the player is one short of the premium pass.
    books.pay(player, {.gems = 499, .xp = 350 + 60}, "test", "");
    game.done(service<EconomyManager>().refresh_async());
    EXPECT_EQ(pass.get_current_tier_index(), 4);
    EXPECT_DOUBLE_EQ(pass.get_current_tier_progress_ratio(), 0.5);
    EXPECT_EQ(game.done(pass.unlock_premium_async()).error, "insufficient_funds");

    // Four wishes for three places. The first, for tier 9, drops out, and the rest are listed by
    // tier rather than in the order they were made.
    for (const PassRewardPlace wish : {PassRewardPlace{9, false}, {5, true}, {3, true}, {6, true}})
        EXPECT_TRUE(pass.toggle_wishlist(wish));
    EXPECT_EQ(pass.get_wishlist(), (std::vector<PassRewardPlace>{{3, true}, {5, true}, {6, true}}))
        << "the oldest wish was replaced";
    EXPECT_TRUE(pass.get_wishlist_target()->needs_premium);
    // Tier 3 is already reached, so just the premium pass is missing.
    EXPECT_EQ(pass.get_wishlist_target()->xp_remaining, 0);

    int heard = 0;
    pass.tier_reward_claimed.connect([&] { heard++; });
    // The claim is repeated after the lost answer, yet the signal must be heard once for each of
    // the four free rewards.
    game.network.lost_answers = 1;
    const auto claim = game.done(pass.claim_all_rewards_async());
    EXPECT_TRUE(claim.ok);
    EXPECT_EQ(claim.claimed, (std::vector<PassRewardPlace>{{1, false}, {2, false}, {3, false}, {4, false}}));
    EXPECT_EQ(claim.coins, 40);
    EXPECT_EQ(heard, 4);
    EXPECT_FALSE(pass.toggle_wishlist({1, false})) << "a claimed reward can't be wished for";

    // Subtracting the 410 XP paid before brings the total to 8470 + 750. The 750 beyond the tiers
    // make one prestige level of 500 and leave 250 of the next, which is why 250 are missing. The
    // added gem completes the price of 500.
    books.pay(player, {.gems = 1, .xp = 8470 + 750 - 410}, "test", "more");
    EXPECT_TRUE(game.done(pass.unlock_premium_async()).ok);
    EXPECT_TRUE(pass.get_wishlist_target()->claimable);
    EXPECT_EQ(game.done(pass.claim_reward_async({3, true})).coins, 20);
    const auto prestige = pass.get_prestige_state();
    EXPECT_EQ(prestige.claimable, 1);
    EXPECT_EQ(prestige.xp_to_next, 250);
    EXPECT_EQ(game.done(pass.claim_prestige_async()).coins, 40);
    EXPECT_EQ(pass.get_prestige_state().level, 1);
}

TEST(MissionEventTracker, CountsActionsInMatches)
{
    int captures = 0;
    for (const char* variant : {"", "arsenal"}) {
        SCOPED_TRACE(variant);
        MatchTable table(2, 3);
        std::vector<std::map<std::string, int>> counts(2);
        for (std::size_t i = 0; i < 2; i++) {
            // The services belong to a player's own tree, which has to be current while its
            // tracker starts and while that player is connected.
            table.players[i]->tree.make_current();
            table.players[i]->tree.start_service<MissionEventTracker>().stat_changed.connect(
                [&counts, i](const std::string& stat, int, int how_many) { counts[i][stat] += how_many; });
        }
        table.begin(variant);
        // The limit ends the test if a match gets stuck instead of letting it run forever.
        for (int i = 0; i < 20'000 && !table.players[0]->is_done(); i++) {
            for (const auto& player : table.players)
                player->act();
            table.settle();
        }
        table.step(0.05, 5);
        for (std::size_t i = 0; i < 2; i++) {
            const auto& player = *table.players[i];
            // The finished pawns are counted on the board itself, as a check that doesn't depend
            // on the signals.
            const int home = int(std::ranges::count_if(player.match->board.all_pawns, [&](const Pawn& pawn) {
                return pawn.player == player.manager->local_seat && pawn.state == PawnState::FINI;
            }));
            EXPECT_EQ(counts[i]["pawns_finished"], home);
            EXPECT_EQ(counts[i]["matches_played@private"], 1);
            // One player's captures are the other's losses. The dice rolls are equal because both
            // trackers count the rolls of the whole table.
            EXPECT_EQ(counts[i]["captures"], counts[1 - i]["pawns_lost"]);
            EXPECT_EQ(counts[i]["dice_rolls"], counts[1 - i]["dice_rolls"]);
        }
        EXPECT_EQ(counts[0]["matches_won"] + counts[1]["matches_won"], 1);
        captures += counts[0]["captures"] + counts[1]["captures"];
    }
    // Without any capture, the comparison of captures and losses would hold trivially as 0 and 0.
    EXPECT_GT(captures, 0);
}
