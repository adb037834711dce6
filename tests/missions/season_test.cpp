/*
 * Lives through ten weeks of play day by day against a back end inside the process, and compares
 * the coins and the pass tier reached with the numbers the economy aims at. _live() wakes the
 * player each morning, lets him play the matches of that weekday and reads his totals from the
 * ledger; _compare() averages several such seasons and checks them within a tolerance. Rewards are
 * claimed after each match, so the ledger holds what was really paid out and not what was merely
 * earned.
 */
#include "game/economy/economy_manager.h"
#include "game/missions/mission_event_tracker.h"
#include "game/missions/mission_manager.h"
#include "game/rules/rule_engine.h"
#include "game/season/battle_pass_manager.h"
#include "game/season/season_manager.h"
#include "server/economy/economy.h"
#include "server/host/host.h"
#include "tests/online/match_table.h"

// A season as it is lived: every match is played online to its end, and all that it brings is claimed. LUDO_SEASON=1
// plays all kinds of players, and prints what they come to.

namespace {

struct Habits {
    const char* name;
    std::array<int, 7> matches; ///< of a week, from Monday on
    bool has_premium;
    int coins; ///< that the season should bring by the numbers of the economy, without wheel and events
    double tier; ///< the last one that is reached
};

/// Somebody who plays against computer players of his own strength.
class SeasonPlayer : public TablePlayer {
public:
    // The base class gets no other player, and the back end made here takes the place of its own,
    // so each season starts with an empty ledger.
    explicit SeasonPlayer(std::uint64_t seed) : TablePlayer(nullptr, seed), _random(seed)
    {
        auto back_end = std::make_shared<BackEnd>(ServerSettings{
            .is_development = true, .calls = {1e9, 1e9}, .frames = {1e9, 1e9}}); // with computers in rooms
        open_rooms(*back_end);
        network.use(back_end);
        tree.clock().set_zone_minutes(60);
        tree.provide_service<BackendTransport>(*manager);
        tree.start_service<EconomyManager>();
        tree.start_service<SeasonManager>();
        tree.start_service<BattlePassManager>();
        tree.start_service<MissionEventTracker>();
        tree.start_service<MissionManager>();
        network.back_end().provide<DiceCup>(_cup);
    }

    void wake_up(int day)
    {
        // Day 20,822 since the epoch is a Monday, which lets day % 7 serve as index into
        // Habits::matches. A third of a day is 08:00 in UTC, or 09:00 in the player's zone.
        constexpr std::int64_t MONDAY = 20'822, DAY = 24 * 3600 * 1000;
        manager->disconnect_all(); // the game was closed over night
        tree.clock().set_unix_milliseconds((MONDAY + day) * DAY + DAY / 3);
        // is_done() also looks at this text, so anything left from yesterday or from the
        // disconnection would end the first match of the day at once.
        told.clear();
        done(manager->authenticate_device_async());
        done(manager->ensure_online_ready_async());
        tree.run_for(0.1);
    }
    void buy_premium()
    {
        // The gems are paid straight into the account, so that the premium pass can be bought
        // without earning them; they bring no coins into the sums.
        network.back_end().part<Economy>().pay(manager->get_user_id(), {.gems = 500}, "test", "");
        EXPECT_TRUE(done(service<BattlePassManager>().unlock_premium_async()).ok);
    }
    void play(bool is_private)
    {
        const int size = _random.between(2, 4);
        if (is_private) {
            const auto room =
                done(manager->json_rpc_async("rpc_create_private_match", {{"size", size}, {"bots", true}}));
            done(manager->join_match_by_id_async(text_in(room.raw, "matchId")));
            manager->send_start_now();
        } else
            done(manager->find_quick_match_async(size));
        // At most 20,000 steps of 0.2 seconds, or 4000 seconds of game time; a match that hangs
        // then fails below for want of a ranking.
        for (int i = 0; i < 20'000 && !is_done(); i++) {
            tree.step(0.2);
            _move();
            _tell_of_barriers();
            // Messages under way are delivered in steps of a millisecond, so that waiting for the
            // network costs hardly any of the match's time.
            while (!network.is_quiet())
                tree.step(0.001);
        }
        ASSERT_FALSE(ranking.empty()) << told;
        wins += ranking[0] == manager->local_seat;
        match->queue_free();
        match = nullptr;
        // is_done() is true while a ranking is there, so the next match would be over before its
        // first step.
        ranking.clear();
        done(manager->leave_match_async());
        claim_all();
    }
    // No match is played here: the two events alone report one to whoever listens, and it counts
    // neither as a match nor as a win in the totals.
    void play_computer()
    {
        auto& setup = service<GameSetup>();
        setup.mode = GameSetup::VS_COMPUTER;
        events->match_context_started.emit(setup.mode, setup.win_mode(), 2, Seats{0}, Seats{2});
        events->match_context_ended.emit(Seats{0, 2}, 1, 0, 0, 30);
        claim_all();
    }
    void claim_all()
    {
        auto& missions = service<MissionManager>();
        for (const auto& progress : missions.get_active_missions())
            if (progress.is_claimable())
                EXPECT_TRUE(done(missions.claim_reward_async(progress.mission->id)).ok) << progress.mission->id;
        done(service<BattlePassManager>().claim_all_rewards_async());
        if (service<BattlePassManager>().get_prestige_state().claimable > 0)
            done(service<BattlePassManager>().claim_prestige_async());
    }
    int coins_from(const char* place)
    {
        // There is no filter by user, because the back end belongs to this player alone. COALESCE
        // turns the sum of no rows, which is NULL, into 0.
        return network.back_end()
            .database.first<int>("SELECT COALESCE(SUM(coins), 0) FROM ledger WHERE place = $1", place)
            .value_or(0);
    }

    int wins = 0;

private:
    template <class T> T done(const Task<T>& task)
    {
        // Waits up to 50 seconds of game time. A task that is still running then fails the test,
        // but an empty result is returned so that the caller can go on.
        for (int i = 0; task.is_running() && i < 1000; i++)
            tree.step(0.05);
        EXPECT_TRUE(task.is_done());
        if constexpr (!std::is_void_v<T>)
            return task.is_done() ? task.result() : T();
    }
    // Does one thing per call: it rolls if it may, otherwise it plays one die. A throw with two
    // dice to play therefore takes several steps of the loop in play().
    void _move()
    {
        if (!match || turns->state() == TurnState::GAME_OVER)
            return;
        if (turns->can_local_player_roll())
            return turns->request_roll();
        if (!turns->can_local_player_select())
            return;
        const auto choice = AiStrategy::choose_die_and_pawn(AiDifficulty::HEURISTIC, turns->active_player(),
            match->board.all_pawns, turns->dice_pool(), turns->locked_pawn_ids(), turns->double_six_active_this_turn(),
            turns->rules(), _random);
        // The die is applied only if the pawn was accepted as the active one, since it goes to
        // whichever pawn is active.
        if (choice && turns->set_active_pawn(choice->pawn.id))
            turns->apply_die_to_active_pawn(choice->die_id);
    }

    /// There is no board, which does so as it shows them.
    void _tell_of_barriers()
    {
        // Collects the cells where each seat has a pawn on a barrier and reports the difference
        // from the last call. If {5} stood before and {5, 18} stands now, 18 is created and
        // nothing dissolved. Pawns off the ring have a negative index and are passed over, and two
        // pawns on one cell count once.
        for (int seat = 0; match && seat < BoardConfig::PLAYER_COUNT; seat++) {
            Ids standing, created, dissolved;
            for (const Pawn& pawn : match->board.all_pawns)
                if (const int cell = RuleEngine::get_ring_index(pawn); pawn.player == seat && cell >= 0
                    && !standing.contains(cell)
                    && RuleEngine::is_barrier_at(cell, match->board.all_pawns, turns->rules()))
                    standing.add(cell);
            Ids& former = _barriers[std::size_t(seat)];
            for (const int cell : standing)
                if (!former.contains(cell))
                    created.add(cell);
            for (const int cell : former)
                if (!standing.contains(cell))
                    dissolved.add(cell);
            // Replaced only after both comparisons, which need the former cells.
            former = standing;
            if (!created.empty() || !dissolved.empty())
                events->barrier_set_changed.emit(seat, created, dissolved);
        }
    }

    std::array<Ids, 4> _barriers;
    // This seed is the same for every player; seasons differ by the seed given to the constructor.
    SeededCup _cup{7};
    Random _random;
};

}

namespace {

// What one season came to, or the sum of several. All members are int so that _compare() can add
// them up through one list of member pointers.
struct Brought {
    int matches = 0, wins = 0, of_matches = 0, of_missions = 0, of_pass = 0, tier = 0;
};

}

static Brought _live(const Habits& habits, std::uint64_t seed)
{
    constexpr int WEEKS = 10;
    SeasonPlayer player(seed);
    Brought brought;
    for (int day = 0; day < 7 * WEEKS; day++) {
        player.wake_up(day);
        if (day == 0 && habits.has_premium)
            player.buy_premium();
        // The count runs on from day to day, so the 4th, 8th and 12th match of the season are
        // private and the others are found by quick match.
        for (int i = 0; i < habits.matches[std::size_t(day % 7)]; i++)
            player.play(brought.matches++ % 4 == 3);
        if (day % 7 == 6)
            player.play_computer();
    }
    brought.wins = player.wins;
    brought.of_matches = player.coins_from("match");
    brought.of_missions = player.coins_from("mission");
    // Prestige rewards are booked under a place of their own but belong to the pass.
    brought.of_pass = player.coins_from("pass") + player.coins_from("prestige");
    brought.tier = service<BattlePassManager>().get_current_tier_index();
    return brought;
}

/// Whoever plays seldom has more luck or less: several of his kind tell more.
static void _compare(const Habits& habits, int seasons, double tolerance = 0.1)
{
    Brought sum;
    // Seeds run from 1 to the number of seasons, which makes a result repeatable. That number must
    // be at least 1, as the sums are divided by it.
    for (int season = 0; season < seasons; season++) {
        const Brought one = _live(habits, std::uint64_t(season + 1));
        for (const auto part : {&Brought::matches, &Brought::wins, &Brought::of_matches, &Brought::of_missions,
                 &Brought::of_pass, &Brought::tier})
            sum.*part += one.*part;
    }
    const int coins = (sum.of_matches + sum.of_missions + sum.of_pass) / seasons;
    fmt::print("{:<20}{:>5.0f} % won{:>7} coins of matches{:>6} of missions{:>6} of the pass{:>7} in all, not {:>6}; "
               "last tier {:.1f}, not {}\n",
        habits.name, 100.0 * sum.wins / sum.matches, sum.of_matches / seasons, sum.of_missions / seasons,
        sum.of_pass / seasons, coins, habits.coins, double(sum.tier) / seasons, habits.tier);
    // The tolerance is a share of the target: 4950 coins at 0.25 allow a difference of 1237.5, at
    // 0.1 only 495.
    EXPECT_NEAR(coins, habits.coins, habits.coins * tolerance);
    EXPECT_NEAR(double(sum.tier) / seasons, habits.tier, habits.tier * tolerance);
}

TEST(Season, BringsWhatItShould)
{
    // The days add up to 1, 5 and 20 matches a week, or 10, 50 and 200 in a season. The fewer
    // there are, the more seasons are averaged below: 20 seasons of 10 matches, but 2 of 200.
    constexpr std::array ONE{0, 0, 0, 0, 0, 1, 0}, FIVE{0, 0, 1, 0, 0, 2, 2}, TWENTY{3, 2, 3, 3, 3, 3, 3};
    if (!std::getenv("LUDO_SEASON"))
        return _compare({"5 matches a week", FIVE, false, 4950, 30}, 1, 0.25); // there is luck in one season
    _compare({"5 matches a week", FIVE, false, 4950, 30}, 4);
    _compare({"- with premium", FIVE, true, 5260, 30}, 4);
    _compare({"1 match a week", ONE, false, 970, 11.6}, 20);
    _compare({"- with premium", ONE, true, 1050, 11.7}, 20);
    _compare({"20 matches a week", TWENTY, false, 11'070, 30}, 2);
    _compare({"- with premium", TWENTY, true, 11'390, 30}, 2);
}
