/*
 * Checks that first achievements are praised once, stay stored, and are held back until the board
 * has shown them.
 */
#include "game/table/tutorial/first_time_achievements.h"
#include "game/table/tutorial/tutorial_progress_tracker.h"
#include "tests/table/tutorial/lesson.h"

using enum PawnState;

TEST_F(Lesson, EachFirstAchievementIsPraisedOnlyOnce)
{
    auto& tracker = service<TutorialProgressTracker>();
    take_messages();
    // Three events but two messages: one for the captures and one for the victory.
    tracker.pawn_captured.emit(0);
    tracker.pawn_captured.emit(2);
    tracker.victory.emit(0);
    EXPECT_EQ(take_messages(), (std::vector<std::string>{"bravo", "bravo"}));
    EXPECT_TRUE(stored("firsts", "first_capture"));

    // A newly started service must know the earlier achievements, as after a restart.
    auto& again = tree.start_service<FirstTimeAchievements>();
    EXPECT_TRUE(again.is_unlocked("first_win"));
    EXPECT_FALSE(again.is_unlocked("first_barrier"));
    tips->reset_all();
    EXPECT_TRUE(stored("firsts", "first_capture")) << "only the tips are reset";
}

TEST_F(Lesson, AchievementsArePraisedOnceTheBoardHasShownThem)
{
    open({{0, -1, RING, 20}, {1, -1, RING, 30}});
    turns().request_roll();
    take_messages();
    service<TutorialProgressTracker>().pawn_captured.emit(0);
    // The roll is still being presented, so the praise has to wait for show().
    EXPECT_TRUE(take_messages().empty());
    show();
    EXPECT_EQ(std::ranges::count(take_messages(), "bravo"), 1);
}
