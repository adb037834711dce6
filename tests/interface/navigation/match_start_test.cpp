/*
 * Checks the way into a match, which leads through a covered transition and a loading screen. A
 * test requests the match scene from the navigation, lets time pass and looks at the screen, the
 * history and whether the transition has ended. Failures, interruptions and a board that starts
 * the match itself must all leave no cover and no pending load behind.
 */
#include "game/interface/navigation/loading_screen.h"
#include "game/interface/navigation/match_launcher.h"
#include "game/interface/widgets/kit/circular_progress.h"
#include "tests/interface/navigation/navigation_stage.h"

namespace {

// Registers the two scenes that the transition passes through, so that a push can run to its end.
struct MatchStart : NavigationStage {
    MatchStart()
    {
        scenes::add<LoadingScreen>("scenes/ui/loading_screen", {.gives_way = true});
        scenes::add<Control>("scenes/main", {.gives_way = true});
        open("a");
    }
};

}

TEST_F(MatchStart, TheTransitionEndsOnceTheMatchIsLoaded)
{
    int covered = 0, finished = 0;
    transition->screen_covered.connect([&] { covered++; });
    transition->transition_finished.connect([&] { finished++; });
    nav->push("scenes/main");
    // A second tap during the transition must not count; the depth of 1 at the end shows that it
    // added nothing.
    nav->push("scenes/main");
    tree.run_for(0.2);
    EXPECT_TRUE(transition->is_busy());
    // While "a" is still shown, a blocker already catches the input, so its buttons can't be
    // pressed any more.
    EXPECT_EQ(service<Interface>().control_at({600, 20})->name(), "TransitionInputBlocker");
    EXPECT_EQ(screen(), "a");
    tree.run_for(0.8);
    EXPECT_EQ(screen(), "scenes/main");
    EXPECT_EQ(covered, 1);
    EXPECT_EQ(finished, 1);
    EXPECT_EQ(nav->depth(), 1);
}

TEST_F(MatchStart, AFailedLoadReturnsToTheHomeScreenAndCanBeRepeated)
{
    bool works = false;
    // Reads the flag at each call, so the registered scene fails first and works later. An empty
    // pointer means that loading failed.
    const auto prepare = [&] { return works ? std::make_shared<int>() : nullptr; };
    scenes::add<Control>("scenes/main", {.prepare = prepare, .warm_up = [] { return std::make_unique<Node>(); }});
    nav->reset("scenes/main");
    tree.run_for(1.5);
    EXPECT_EQ(screen(), "scenes/ui/main_menu");
    EXPECT_FALSE(transition->is_busy());
    works = true;
    nav->push("scenes/main");
    tree.run_for(1.5);
    EXPECT_EQ(screen(), "scenes/main");
}

TEST_F(MatchStart, AScreenOpenedDuringTheTransitionIsUncoveredToo)
{
    nav->push("scenes/main");
    // Waits for the loading screen by looking for it, not by a fixed time; the limit of 60 frames
    // keeps a failure from hanging the test.
    for (int i = 0; i < 60 && screen() != NavStack::LOADING_SCENE; i++)
        step();
    nav->reset("b");
    tree.run_for(1.5);
    EXPECT_EQ(screen(), "b");
    EXPECT_FALSE(transition->is_busy());
}

TEST_F(MatchStart, WithoutALoadingScreenTheCurrentScreenStays)
{
    scenes::add("scenes/ui/loading_screen", [] { return std::unique_ptr<Node>(); });
    // The node itself is compared, since a rebuilt "a" would have the same path.
    const Node* shown = tree.current_scene();
    nav->push("scenes/main");
    tree.run_for(1.5);
    EXPECT_EQ(tree.current_scene(), shown);
    EXPECT_EQ(nav->depth(), 0);
    EXPECT_FALSE(transition->is_busy() || service<SceneLoader>().has_pending());
}

TEST_F(MatchStart, TheBoardLaunchesTheMatchItselfIfPossible)
{
    struct Board : MatchLauncher {
        bool can_launch() const override { return true; }
        bool is_launching() const override { return !launched.empty(); }
        void launch_match(const std::string& path) override { launched = path; }
        std::string launched;
    } board;
    tree.provide_service<MatchLauncher>(board);
    nav->push("scenes/main");
    // No frame has run yet: the board is called directly from push().
    EXPECT_EQ(board.launched, "scenes/main");
    EXPECT_FALSE(transition->is_busy() || service<SceneLoader>().has_pending());
    // is_launching() now returns true, which alone makes the navigation busy, as neither the
    // transition nor the loader has work.
    EXPECT_TRUE(nav->read_state().busy);
}

TEST_F(MatchStart, TheProgressRingShowsAShare)
{
    CircularProgress ring;
    // Values outside 0 to 1 are clamped: 1.5 becomes 1 and −0.2 becomes 0.
    ring.set_value(1.5);
    EXPECT_EQ(ring.value(), 1);
    ring.set_value(-0.2);
    EXPECT_EQ(ring.value(), 0);
}
