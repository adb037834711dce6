/*
 * Runs races with their board view and compares what is on the screen with the state of the game.
 * SeenRace opens a runner match on a table with a WorldView, and its accessors find the controller
 * and the view inside the current match. The tests step the tree and look at pawn positions, mines
 * and bonuses, at jumps between frames, and at tasks left behind when a race is abandoned. The
 * last one projects places on the board to screen points and expects a touch there to find them
 * again.
 */
#include "engine/world/camera.h"
#include "engine/world/world_view.h"
#include "game/table/runner/board/runner_board_view.h"
#include "game/table/runner/open.h"
#include "tests/table/board/table.h"

namespace {

struct SeenRace : BoardTable {
    // Started as a member, so it already exists when the constructor sets its size.
    WorldView& screen = tree.start_service<WorldView>();

    SeenRace()
    {
        screen.set_size({390, 844});
        open_runner(tree);
        setup->freestyle_variant = FreestyleVariant::RUNNER;
    }
    // The result of find is dereferenced at once, so a race must be open. A test that expects no
    // controller has to call find itself.
    RunnerController& race() const { return *match->find<RunnerController>("RunnerController"); }
    RunnerBoardView& view() const { return *match->find<RunnerBoardView>("RunnerBoardView"); }
};

}

TEST(SeenRace, IsShownToTheEndWithEveryPawnInItsPlace)
{
    SeenRace table;
    for (std::uint64_t seed = 1; seed <= 3; seed++) {
        table.open(seed);
        auto& race = table.race();
        race.rng.set_seed(seed);
        Seats ranking;
        Object listener;
        service<GameEvents>().game_over.connect(&listener, [&](const Seats& seats) { ranking = seats; });
        int last_checked = 0;
        for (int frame = 0; frame < 40'000 && ranking.empty(); frame++) {
            table.tree.step(0.05);
            // Figures only match the state while nothing moves. Waiting five cycles between checks
            // keeps the test short: after a check at cycle 7, the next is at 12 or later.
            if (race.is_animating() || race.session.cycle < last_checked + 5)
                continue;
            last_checked = race.session.cycle;
            table.tree.step(0.3); // until pawns that came home have reappeared
            // The extra 0.3 seconds may have started another move, so the animation is checked
            // again for each pawn.
            for (const Pawn& pawn : table.board().all_pawns)
                if (!race.is_animating()) {
                    EXPECT_LT(glm::distance(table.pawns().get_pawn_body(pawn.id)->position(),
                                  table.board().cell_world_position(pawn)),
                        0.09f)
                        << "pawn " << pawn.id << " at " << pawn.progress;
                }
            EXPECT_EQ(table.view().mine_node_count(), race.mines().size());
            EXPECT_EQ(table.view().bonus_node_count(), race.bonuses().size());
        }
        EXPECT_EQ(ranking.size(), 4) << "seed " << seed;
        // Without this, a race that never came to rest would pass with nothing compared.
        EXPECT_GT(last_checked, 0);
    }
}

TEST(SeenRace, PawnsThatMoveAtTheSameTimeNeverJump)
{
    SeenRace table;
    table.open();
    table.race().rng.set_seed(1);
    std::array<std::optional<Vec3>, 16> before;
    // One minute at 60 frames per second. The limit of 0.25 per frame allows a speed of 15 units
    // per second.
    for (int frame = 0; frame < 60 * 60; frame++) {
        table.tree.step(1.0 / 60);
        for (int id = 0; id < 16; id++) {
            const PawnFigure& pawn = *table.pawns().get_pawn_body(id);
            // Stays empty while the pawn is hidden. A pawn that vanishes and reappears elsewhere
            // has not jumped, so the comparison needs a place in both frames.
            std::optional<Vec3> place;
            if (pawn.mesh_root.is_shown())
                place = pawn.mesh_root.global_position();
            if (place && before[std::size_t(id)])
                ASSERT_LT(glm::distance(*place, *before[std::size_t(id)]), 0.25f) << id << " at " << frame;
            before[std::size_t(id)] = place;
        }
    }
}

TEST(SeenRace, CanBeLeftAtAnyMoment)
{
    SeenRace table;
    // Counted before the first race, because only the difference matters at the end.
    const int tasks = TaskFrame::living();
    for (int round = 0; round < 25; round++) {
        table.enter(std::uint64_t(round));
        // Leaves the race after 0, 0.7, 1.4 and up to 16.8 seconds, to hit different stages of its
        // animations.
        table.tree.run_for(0.7 * round);
    }
    // Nothing follows the last round, so an empty scene takes its place; the next second gives its
    // tasks time to end.
    table.tree.change_scene(std::make_unique<Node>());
    table.tree.run_for(1);
    EXPECT_EQ(TaskFrame::living(), tasks);
}

TEST(SeenRace, IsAClassicMatchOnASharedDevice)
{
    SeenRace table;
    // With two people on one device, opening gives a match without a RunnerController, although
    // the fixture has chosen the runner variant.
    table.setup->player_types = {GameSetup::HUMAN, GameSetup::AI, GameSetup::HUMAN, GameSetup::AI};
    table.open();
    EXPECT_EQ(table.match->find("RunnerController"), nullptr);
    EXPECT_FALSE(table.turns().is_freestyle());
    EXPECT_EQ(table.setup->freestyle_variant, "");
}

TEST(RunnerBoardView, FindsTheMoveForATouch)
{
    SeenRace table;
    table.setup->player_types[0] = GameSetup::HUMAN;
    table.open({{0, -1, PawnState::RING, 10}, {1, -1, PawnState::HOME_LANE, 52}});
    table.tree.run_for(2);
    RunnerBoardView& view = table.view();
    const Camera* camera = table.screen.camera();
    ASSERT_TRUE(camera);
    // The moves fit the pawns placed above: 10 + 4 = 14 on the ring, and 52 + 4 = 56, where the
    // pawn is finished.
    const std::vector<RunnerMove> moves{
        {.die = 0, .value = 4, .pawn = 0, .state = PawnState::RING, .progress = 14},
        {.die = 1, .value = 4, .pawn = 1, .state = PawnState::FINI, .progress = 56},
    };
    view.show_targets(moves, 0);
    EXPECT_EQ(view.targets(), (std::vector{14, 56}));
    for (const RunnerMove& move : moves) {
        const Vec2 point = camera->project(view.progress_world_position(0, move.progress));
        EXPECT_EQ(view.target_at_screen(point, camera)->pawn, move.pawn);
        // A finger is not exact, so a touch 15 pixels beside the target must still count.
        EXPECT_EQ(view.target_at_screen(point + Vec2(15, 0), camera)->pawn, move.pawn);
    }
    EXPECT_FALSE(view.target_at_screen({5, 5}, camera));
    // Without a camera a touch finds nothing, and the call must survive that.
    EXPECT_FALSE(view.target_at_screen({5, 5}, nullptr));

    view.show_mine_cells(true);
    const auto cells = table.race().free_mine_cells();
    EXPECT_EQ(view.mine_cell_count(), int(cells.size()));
    for (const int cell : cells)
        EXPECT_EQ(view.free_cell_at_screen(camera->project(view.ring_world_position(cell)), camera), cell);
    EXPECT_TRUE(view.is_mine_shown_active(9));
    view.show_mine_cells(false);
    // An empty list of moves removes the targets shown before.
    view.show_targets({}, 0);
    EXPECT_EQ(view.mine_cell_count(), 0);
    EXPECT_TRUE(view.targets().empty());
}
