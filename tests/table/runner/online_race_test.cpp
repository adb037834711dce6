/*
 * Plays whole races over a simulated network and checks that the players' devices and the server
 * end with the same ranking and pawns. A Racer holds one player's services; it waits for the match
 * to start, then builds a board and a RunnerController that follow the server. The tests advance
 * the table in steps of 0.05 seconds and let the racers act after each step. Meanwhile, state
 * messages from the server are compared with what the racer has worked out. The races vary the
 * number of players and the delays, cut a connection at a chosen message, or restart a game
 * midway.
 */
#include "game/connections/online/matches/network_controller.h"
#include "game/ludo/match/turns/turn_manager.h"
#include "game/ludo/rules/as_json.h"
#include "game/table/runner/controller/runner_controller.h"
#include "server/matches/matches.h"
#include "server/runner/race_play.h"
#include "tests/connections/online/interruption.h"
#include "tests/connections/online/online_table.h"

namespace {

/// A player with a game of their own, who races online without a screen.
class Racer : public OnlineDevice {
public:
    // The signals are connected before any match exists, because the board and the controller are
    // only built when net_match_started arrives. The seed decides this player's choices, not the
    // dice of the server.
    explicit Racer(Racer* host, std::uint64_t seed) : OnlineDevice(host), _random(seed)
    {
        manager = &tree.start_service<NetworkManager>();
        tree.provide_service<MatchServer>(*manager);
        auto& events = service<GameEvents>();
        events.net_match_started.connect([this] { _sit_down(); });
        events.game_over.connect([this](const Seats& places) { ranking = places; });
        events.net_game_over.connect([this] { ends++; });
        events.connection_lost.connect([this] { is_cut_off = true; });
    }

    /// Plays like a person: about twice per second, and sometimes something that is not allowed.
    void act()
    {
        // Each racer has a tree of their own, and it has to be the current one before their race
        // is used.
        tree.make_current();
        // The callers step 0.05 seconds between calls, which makes 20 calls per second; letting
        // one in ten through gives about two actions per second.
        if (!race || !race->can_act() || _random.between(0, 9) > 0)
            return;
        const auto moves = race->legal_moves_for();
        const auto cells = race->free_mine_cells();
        // Of 100 values, 0 to 2 send a made-up move past the controller's own checks, 3 to 9 try
        // to lay a mine, and the rest play the move the AI prefers. With no free cell, a mine turn
        // becomes an ordinary move.
        const int mischief = _random.between(0, 99);
        if (mischief < 3)
            manager->send_runner_move(race->session.cycle, 0, _random.between(-1, 16), 57, "mischief");
        else if (mischief < 10 && !cells.empty())
            _lay_mine(cells[_random.below(std::uint32_t(cells.size()))]);
        else if (const auto best = RunnerAi::choose_move(moves, race->board_manager->all_pawns))
            race->request_move(best->die, best->pawn);
    }

    // Null until _sit_down has run, so code that runs earlier has to check it.
    RunnerController* race = nullptr;
    // Empty while the race is on; the loops below use this to see whether a player has finished.
    Seats ranking;
    // A count rather than a flag, so that a second end of the same race would be noticed.
    int ends = 0;
    int unfair_rejections = 0; ///< refused requests for which no other racer was the reason
    bool is_cut_off = false;

private:
    // Uses the first die that allows a mine and does nothing if there is none.
    void _lay_mine(int cell)
    {
        for (int die = 0; die < race->dice().size(); die++)
            if (race->can_place_mine(die)) {
                race->request_mine(die, cell);
                return;
            }
    }
    void _sit_down()
    {
        auto& setup = service<GameSetup>();
        const Json start = manager->last_match_start();
        EXPECT_EQ(setup.freestyle_variant, "runner");
        setup.mode = GameSetup::ONLINE;
        setup.local_seat = manager->local_seat;
        setup.player_count = int(list_in(start, "activePlayers").size());
        service<TurnManager>().online = service<TurnManager>().runner_active = true;
        auto& board = tree.root().add<BoardModel>();
        board.setup(setup.get_active_players());
        // A game that has followed all moves must already have the server's state.
        service<GameEvents>().net_runner_state.connect([this](const Json& message) { _compare(message); });
        tree.root().add<NetworkController>().setup(service<TurnManager>());
        race = &tree.root().add<RunnerController>();
        race->setup(
            board, nullptr, true, setup.local_seat, {}, dictionary_in(dictionary_in(start, "freestyle"), "config"));
        // While a request is on its way, another racer may change the board, so these three
        // reasons are accepted. Any other reason is counted.
        race->move_rejected.connect([this](const std::string& reason) {
            constexpr std::string_view FAIR[] = {"runner_illegal", "runner_bad_destination", "runner_cell_taken"};
            if (std::ranges::find(FAIR, reason) == std::end(FAIR))
                unfair_rejections++;
        });
        // The controllers must be set up and the race begun before the held messages are released,
        // as these need someone to receive them.
        race->begin();
        manager->release_gameplay_messages();
    }
    // Compares eight fields of the session and then the pawns, which the message carries beside
    // the state and not inside it.
    void _compare(const Json& message)
    {
        const Json& theirs = dictionary_in(message, "state");
        const Json mine = race->session.public_view(0);
        if (race->session.cycle == 0 || list_in(theirs, "dice").empty())
            return; // the race has not begun for this player, or is already over for the others
        for (const char* key : {"cycle", "dice", "used", "finishOrder", "mines", "waves", "bonuses", "shields"})
            EXPECT_EQ(mine[key], theirs[key]) << key;
        EXPECT_EQ(as_json(race->board_manager->all_pawns), message["allPawns"]);
    }

    Random _random;
};

}

/// Runs a race in which the players have different network delays, up to `delay` seconds in each direction. One of them
/// is disconnected when the message with that number arrives. Returns the number of messages.
static int _race(int people, double delay, std::uint64_t seed, int moment = -1)
{
    OnlineTable<Racer> table;
    Interruption interruption(moment);
    const auto& racers = table.players;
    // Four seeds are set aside per race, so players never share one: race 1 uses 4 to 7, race 2
    // starts at 8.
    for (int i = 0; i < people; i++)
        table.add(seed * 4 + std::uint64_t(i));
    // Every call returns a generator with a new seed, 1000 higher than the last. The players'
    // seeds are taken from the same variable, so they have to be handed out before this.
    table.back_end().part<RunnerPlays>().chance = [&seed] { return Random(seed += 1000); };
    table.meet("runner");
    // With four players and a delay of 0.4, the delays are 0.1, 0.2, 0.3 and 0.4 seconds.
    for (int i = 0; i < people; i++)
        racers[std::size_t(i)]->network.delay = delay * (i + 1) / people;
    // The condition limits the interruption to the time between sitting down and receiving the
    // ranking.
    for (const auto& racer : racers)
        interruption.watch(racer->network, [&racer] { return racer->race && racer->ranking.empty(); });
    racers[0]->manager->send_start_now();

    const auto is_over = [](const auto& racer) { return !racer->ranking.empty(); };
    // At most 60,000 steps of 0.05 seconds, or 50 minutes of game time. A race that gets stuck
    // therefore fails below instead of running forever.
    for (int i = 0; i < 60'000 && !std::ranges::all_of(racers, is_over); i++) {
        table.step(0.05);
        for (const auto& racer : racers)
            racer->act();
        if (testing::Test::HasFailure())
            break;
    }
    const auto& play = dynamic_cast<const RacePlay&>(*table.back_end().part<Matches>().find(table.match_id)->play());
    EXPECT_EQ(play.ranking().size(), people);
    for (const auto& racer : racers) {
        EXPECT_EQ(racer->ranking, play.ranking());
        EXPECT_EQ(racer->race->board_manager->all_pawns, play.pawns());
        // After an interruption a racer may act on an outdated race, so refusals are only counted
        // when nobody was cut off.
        if (moment < 0)
            EXPECT_EQ(racer->unfair_rejections, 0) << "a delay on the network must not lead to refusals";
        EXPECT_FALSE(racer->is_cut_off);
    }
    const int messages = interruption.messages();
    // A late request doesn't end the race again. Players who have seen the end stay there.
    racers[0]->tree.make_current();
    racers[0]->manager->send_runner_move(play.session().cycle, 0, 0, 1, "late");
    table.step(1);
    for (const auto& racer : racers)
        EXPECT_EQ(racer->ends, 1);
    // Losing the connection after the end must not be reported to the player.
    racers[0]->network.end_sockets();
    table.step(0.5);
    EXPECT_FALSE(racers[0]->is_cut_off);
    return messages;
}

/// LUDO_MATCHES=10000 runs more races.
static int _races_to_run(int usual)
{
    const char* wanted = std::getenv("LUDO_MATCHES");
    return wanted ? std::atoi(wanted) : usual;
}

TEST(OnlineRaces, EndWithTheSameResultDespiteDelays)
{
    for (int number = 0; number < _races_to_run(6); number++) {
        SCOPED_TRACE(number);
        // The usual six races cover each pairing of 2, 3 or 4 players with a short or long delay
        // once: number 1 has three players and 0.4 seconds, number 4 three players and 0.05.
        _race(2 + number % 3, number % 2 ? 0.4 : 0.05, std::uint64_t(number));
        if (HasFailure())
            return;
    }
}

TEST(OnlineRaces, ContinueWhileAPlayerIsDisconnected)
{
    for (int people = 2; people < 5 && !HasFailure(); people++) {
        // The first race is not interrupted and only counts the messages. The later ones repeat
        // its seed and delay, so that a message number means the same moment.
        const int messages = _race(people, 0.05, 1), count = std::min(messages, _races_to_run(3));
        ASSERT_GT(count, 0);
        for (int number = 0; number < count && !HasFailure(); number++) {
            // Spreads the interruptions evenly: 300 messages and a count of 3 give 0, 100 and 200.
            // The product is computed in 64 bits because it may not fit an int.
            const int moment = int(std::int64_t(messages) * number / count);
            SCOPED_TRACE(fmt::format("message {} of {}", moment, messages));
            _race(people, 0.05, 1, moment);
        }
    }
}

TEST(OnlineRaces, ContinueAfterTheGameIsRestarted)
{
    for (std::uint64_t seed = 1; seed < 4; seed++) {
        SCOPED_TRACE(seed);
        OnlineTable<Racer> table;
        const auto& racers = table.players;
        for (std::uint64_t i = 0; i < 2; i++)
            table.add(seed * 4 + i);
        // The generator counts in its own copy, since adding 1000 to the loop variable would end
        // the loop.
        table.back_end().part<RunnerPlays>().chance = [chance = seed]() mutable { return Random(chance += 1000); };
        table.meet("runner");
        racers[0]->manager->send_start_now();
        const auto race_on = [&](int steps) {
            for (int i = 0; i < steps && racers.back()->ranking.empty(); i++) {
                table.step(0.05);
                for (const auto& racer : racers)
                    racer->act();
            }
        };
        // Restarts after 677, 754 or 831 steps, which is between 33 and 42 seconds into the race.
        race_on(600 + 77 * int(seed));
        const auto former = table.start_anew(seed);
        race_on(60'000);
        const auto& play =
            dynamic_cast<const RacePlay&>(*table.back_end().part<Matches>().find(table.match_id)->play());
        EXPECT_EQ(play.ranking().size(), 2);
        EXPECT_EQ(racers.back()->ranking, play.ranking());
        EXPECT_EQ(racers.back()->race->board_manager->all_pawns, play.pawns());
    }
}
