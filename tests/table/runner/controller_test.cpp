/*
 * Runs the race controller without its HUD, both offline and as the client of a server. Raceway
 * joins a board model, a board that logs the movements it shows, and a server that logs requests.
 * The controller's signals are written to one text in the order they arrive. Reading a log with
 * news() or scenes() empties it, so an expectation covers just what happened since the previous
 * read. Online cases play the server's part by calling the apply_server functions.
 */
#include "game/table/runner/controller/runner_controller.h"
#include "tests/ludo/match/table.h"

namespace {

/// Records the messages to the server.
struct ListeningServer final : MatchServer {
    // Unlike the logs of Raceway, this one isn't emptied by reading, so an expectation has to list
    // each request since the start.
    std::string heard;
    void send_runner_move(int cycle, int die, int pawn, int destination, const std::string& action) override
    {
        heard += fmt::format("move {} {} {} {} {}\n", cycle, die, pawn, destination, action);
    }
    void send_runner_mine(int cycle, int die, int cell, const std::string& action) override
    {
        heard += fmt::format("mine {} {} {} {}\n", cycle, die, cell, action);
    }
};

// The members are initialized in the order of their declaration, and the later ones are added to
// the tree, so the tree has to stay first.
struct Raceway {
    Tree tree;
    // The comma makes open_match() run before the board is added to the tree.
    SlowBoard& shown = (open_match(tree), tree.root().add<SlowBoard>());
    BoardModel& board = tree.root().add<BoardModel>();
    ListeningServer server;
    RunnerController& race = tree.root().add<RunnerController>();
    std::string heard;

    explicit Raceway(bool online, const Seats& computers = {}, const Json& config = Json::object())
    {
        // The server is provided before the controller is set up, and the signals are connected
        // before begin(), so that nothing the race reports is missed.
        tree.provide_service<MatchServer>(server);
        board.setup({0, 2});
        race.setup(board, &shown, online, 0, computers, config);
        race.cycle_opened.connect([this](int cycle) { heard += fmt::format("open {}\n", cycle); });
        race.cycle_closed.connect([this](int cycle) { heard += fmt::format("close {}\n", cycle); });
        race.move_rejected.connect([this](const std::string& reason) { heard += reason + "\n"; });
        race.seat_ranked.connect([this](int seat, int place) { heard += fmt::format("{} is {}.\n", seat, place); });
        race.race_over.connect([this](const Seats& seats) { heard += fmt::format("over {}\n", seats.size()); });
        service<GameEvents>().victory.connect([this](int seat) { heard += fmt::format("victory {}\n", seat); });
        service<GameEvents>().game_over.connect([this] { heard += "game over\n"; });
        race.begin();
    }
    std::string news() { return std::exchange(heard, ""); }
    std::string scenes() { return std::exchange(shown.log, ""); }

    // Changes the model only; no movement is shown. The state follows from the progress: 50 is
    // still on the ring, 51 to 55 are the home lane and 56 is finished. A pawn in the yard (-1)
    // would wrongly become RING here, so callers leave such pawns alone.
    void put(int pawn_id, int progress)
    {
        Pawn& pawn = *board.get_pawn_by_id(pawn_id);
        pawn.progress = progress;
        pawn.state = progress == 56 ? PawnState::FINI : progress > 50 ? PawnState::HOME_LANE : PawnState::RING;
    }
    /// Opens a cycle as the server would.
    void open(const std::vector<int>& dice)
    {
        race.apply_server_state({{"state", {{"phase", "WAITING"}, {"seats", {0, 2}}}}});
        race.apply_server_cycle({{"cycle", 1}, {"dice", dice}, {"remainingMs", 15000}});
        // Drops what opening the cycle reported, so that tests start with an empty log.
        news();
    }
    // The server's confirmation of a move by seat 0 in cycle 1. The number has to match the
    // request it answers: the controller's first request is "0-1-1", the second "0-1-2". The pawn
    // ends where it landed, since "landed" and "to" are equal.
    Json granted(int die, int value, int pawn, int from, int to, int number)
    {
        return {{"seat", 0}, {"cycle", 1}, {"die", die}, {"value", value}, {"pawn", pawn},
            {"from", {{"state", 1}, {"progress", from}}}, {"landed", {{"state", 1}, {"progress", to}}},
            {"to", {{"state", 1}, {"progress", to}}}, {"action", fmt::format("0-1-{}", number)}};
    }
};

}

TEST(RunnerController, RunsTheCyclesOffline)
{
    Raceway raceway(false, {}, {{"placed_mines", false}, {"early_close", false}});
    // The first cycle opens between 1.1 and 1.3 s and closes between 16.1 and 16.3 s, so it lasts
    // about 15 s. The second follows within 1.6 s of that check.
    raceway.tree.run_for(1.1);
    EXPECT_EQ(raceway.news(), "");
    raceway.tree.run_for(0.2);
    EXPECT_EQ(raceway.news(), "open 1\n");
    EXPECT_EQ(raceway.race.dice().size(), 4);
    raceway.tree.run_for(14.8);
    EXPECT_EQ(raceway.news(), "");
    raceway.tree.run_for(0.2);
    EXPECT_EQ(raceway.news(), "close 1\n");
    raceway.tree.run_for(1.6);
    EXPECT_EQ(raceway.news(), "open 2\n");
}

TEST(RunnerController, TheRestCanBeSkippedIfOnlyComputersPlay)
{
    for (const bool has_computer : {false, true}) {
        Raceway raceway(false, has_computer ? Seats{2} : Seats());
        raceway.tree.run_for(2);
        // Seat 0 is put down as finished without playing. Seat 2 is then the only one still
        // racing, and it decides whether skipping is allowed. If it isn't, skip_to_end() must
        // leave the race running.
        raceway.race.session.finish_order = {0};
        EXPECT_EQ(raceway.race.can_skip_to_end(), has_computer);
        raceway.race.skip_to_end();
        EXPECT_EQ(raceway.race.is_over(), has_computer);
    }
}

TEST(RunnerController, ShowsMovesOfOnePawnInOrderAndOfSeveralTogether)
{
    Raceway raceway(false);
    raceway.put(0, 2);
    raceway.put(1, 20);
    raceway.tree.run_for(1.3);
    // Set after the cycle has opened, because opening it provides dice of its own.
    raceway.race.session.dice = {1, 2, 3, 4};
    EXPECT_TRUE(raceway.race.request_move(0, 0));
    EXPECT_TRUE(raceway.race.request_move(1, 0));
    EXPECT_TRUE(raceway.race.request_move(2, 1));
    EXPECT_FALSE(raceway.race.request_move(2, 1));
    EXPECT_FALSE(raceway.race.request_move(3, 2)); // this pawn is in the yard
    EXPECT_EQ(raceway.news(), "open 1\nrunner_die_used\nrunner_illegal\n");
    // The first moves of both pawns start together, while the second move of pawn 0 waits for its
    // first to finish. The model ends at 2 + 1 + 2 = 5.
    EXPECT_EQ(raceway.scenes(), "move 0\nmove 1\n");
    raceway.tree.run_for(1.1);
    EXPECT_EQ(raceway.scenes(), "move 0\n");
    EXPECT_EQ(raceway.board.get_pawn_by_id(0)->progress, 5);
}

TEST(RunnerController, EndsTheRaceAfterItsLastMoveWasShown)
{
    Raceway raceway(false);
    for (const int pawn : {0, 1, 2})
        raceway.put(pawn, 56);
    // The last pawn needs exactly 2 to reach 56.
    raceway.put(3, 54);
    raceway.tree.run_for(1.3);
    raceway.race.session.dice = {2, 2, 2, 2};
    raceway.news();
    EXPECT_TRUE(raceway.race.request_move(0, 3));
    // The ranking is decided at once, and seat 2 gets the remaining place without finishing.
    // Victory and the end of the game wait until the movement has been shown, which takes between
    // 0.9 and 1.2 s.
    EXPECT_EQ(raceway.news(), "0 is 1.\n2 is 2.\nover 2\n");
    EXPECT_FALSE(raceway.race.can_act());
    raceway.tree.run_for(0.9);
    EXPECT_EQ(raceway.news(), "");
    raceway.tree.run_for(0.3);
    EXPECT_EQ(raceway.news(), "victory 0\ngame over\n");
}

TEST(RunnerController, CountsTheLostPawnsOfThePlayer)
{
    Raceway raceway(true);
    // Starts at -1 so that a signal that never came can be told from a count of 0.
    int lost = -1;
    service<GameEvents>().match_context_ended.connect([&](const Seats&, int, int pawns_lost) { lost = pawns_lost; });
    raceway.open({5, 5});
    raceway.put(0, 10);
    Json move = raceway.granted(0, 5, 0, 10, 15, 1);
    move["mine"] = 15;
    raceway.race.apply_server_move(move);
    // The same move with a shield: the mine must not add a second loss.
    move["shielded"] = true;
    raceway.race.apply_server_move(move);
    raceway.race.apply_game_over({0, 2});
    raceway.tree.run_for(30);
    EXPECT_EQ(lost, 1);
}

TEST(RunnerController, OnlineMovesAreShownImmediatelyAndUndoneIfRefused)
{
    Raceway raceway(true);
    auto& race = raceway.race;
    raceway.put(0, 2);
    raceway.open({1, 2, 3, 4});
    EXPECT_TRUE(race.request_move(0, 0));
    EXPECT_EQ(raceway.scenes(), "move 0\n");
    EXPECT_TRUE(race.is_die_used(0));
    EXPECT_EQ(raceway.board.get_pawn_by_id(0)->progress, 2); // unchanged until the server confirms the move
    // The next request already counts on the first move.
    EXPECT_TRUE(race.request_move(1, 0));
    // The second request starts from the expected 3, not from the confirmed 2, so its destination
    // is 3 + 2 = 5.
    EXPECT_EQ(raceway.server.heard, "move 1 0 0 3 0-1-1\nmove 1 1 0 5 0-1-2\n");
    race.apply_server_move(raceway.granted(0, 1, 0, 2, 3, 1));
    race.apply_server_move(raceway.granted(1, 2, 0, 3, 5, 2));
    raceway.tree.run_for(5);
    EXPECT_EQ(raceway.scenes(), "move 0\n"); // only the second move; the first was shown already

    EXPECT_TRUE(race.request_move(2, 0));
    raceway.tree.run_for(2);
    EXPECT_EQ(raceway.scenes(), "move 0\n");
    // Actions are matched by seat as well as by id. If the id were enough, seat 2's messages would
    // settle the open request, and the refusal below would find nothing to undo.
    Json foreign = raceway.granted(0, 1, -1, 2, 3, 3); // another racer's move with the same id
    foreign["seat"] = 2;
    race.apply_server_move(foreign);
    race.apply_server_mine({{"seat", 2}, {"cycle", 1}, {"die", 1}, {"cell", 20}, {"action", "0-1-3"}});
    EXPECT_TRUE(race.is_die_used(2));
    race.apply_server_reject("runner_illegal", "0-1-3");
    raceway.tree.run_for(2);
    EXPECT_EQ(raceway.scenes(), "undo 1\n");
    EXPECT_EQ(raceway.news(), "runner_illegal\n");
    EXPECT_FALSE(race.is_die_used(2));

    // The cycle ends before the reply arrives, so the reply is ignored.
    EXPECT_TRUE(race.request_move(2, 0));
    // Without pawns in the message, nothing shows that the move was granted, so it is undone. The
    // message comes twice, yet the end of the cycle is reported once.
    race.apply_server_state({{"state", {{"phase", "WAITING"}, {"cycle", 1}, {"seats", {0, 2}}}}});
    race.apply_server_state({{"state", {{"phase", "WAITING"}, {"cycle", 1}, {"seats", {0, 2}}}}});
    race.apply_server_reject("runner_bad_cycle", "0-1-4");
    raceway.tree.run_for(3);
    EXPECT_EQ(raceway.scenes(), "move 0\nundo 1\n");
    EXPECT_EQ(raceway.news(), "close 1\n");
}

TEST(RunnerController, AMoveThatWasGrantedWhileDisconnectedIsNotUndone)
{
    Raceway raceway(true);
    raceway.put(0, 2);
    raceway.open({1, 2, 3, 4});
    EXPECT_TRUE(raceway.race.request_move(0, 0));
    raceway.tree.run_for(2);
    EXPECT_EQ(raceway.scenes(), "move 0\n");
    // The server has pawn 0 at 3, which is where the requested move leads (2 + 1). The pawn is
    // therefore confirmed there rather than taken back.
    raceway.race.apply_server_state({{"state", {{"phase", "WAITING"}, {"cycle", 1}, {"seats", {0, 2}}}},
        {"allPawns", {{{"id", 0}, {"player", 0}, {"state", 1}, {"progress", 3}}}}});
    raceway.tree.run_for(3);
    EXPECT_EQ(raceway.scenes(), "move 0 at once\n");
}

TEST(RunnerController, ShowsMissedMovesImmediately)
{
    Raceway raceway(true);
    raceway.put(0, 2);
    raceway.put(1, 20);
    raceway.open({1, 1, 1, 1});
    // Six moves of one cell each take pawn 0 from 2 to 8, far more than can be shown one after
    // another in the time given below.
    for (int i = 0; i < 6; i++)
        raceway.race.apply_server_move(raceway.granted(i % 4, 1, 0, 2 + i, 3 + i, i));
    raceway.race.apply_server_move(raceway.granted(0, 1, 1, 20, 21, 7));
    raceway.server.caught_up.emit(0, 0);
    raceway.tree.run_for(2.5);
    EXPECT_FALSE(raceway.race.is_animating());
    EXPECT_EQ(raceway.scenes(), "move 0\nmove 1\nundo 1\n")
        << "the movement that had begun is finished, then the current state is shown directly";
}

TEST(RunnerController, ExplainsWhyADieIsUseless)
{
    // A reason is given only if no pawn can use the die. In the fourth case a pawn on 8 can still
    // move to 12. In the fifth, 53 + 3 = 56 is blocked by the pair on 54, and that is named rather
    // than the overshoot of the pair itself. In the last, 53 + 5 = 58 is too far, and this comes
    // before the pawn in the yard that needs a six.
    struct {
        std::vector<int> progress;
        int value;
        std::string_view reason;
    } const cases[] = {
        {{-1, -1, -1, -1}, 5, "needs_six"},
        {{-1, -1, -1, -1}, 6, ""},
        {{53, 56, 56, 56}, 4, "overshoot"},
        {{5, 8, 8, 56}, 4, ""},
        {{53, 54, 54, 56}, 3, "barrier"},
        {{53, -1, 56, 56}, 5, "overshoot"},
    };
    for (const auto& [progress, value, reason] : cases) {
        Raceway raceway(true);
        for (int pawn = 0; pawn < 4; pawn++)
            if (progress[std::size_t(pawn)] >= 0)
                raceway.put(pawn, progress[std::size_t(pawn)]);
        raceway.open({value});
        EXPECT_EQ(raceway.race.die_block_reason(0), reason) << testing::PrintToString(progress);
        // There is only one die, so index 1 doesn't exist.
        EXPECT_EQ(raceway.race.die_block_reason(1), "none");
    }
}
