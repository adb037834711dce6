#include "game/table/tutorial/first_time_achievements.h"
#include "game/table/tutorial/tutorial_progress_tracker.h"
#include "tests/table/tutorial/lesson.h"

TEST_F(Lesson, EachFirstAchievementIsPraisedOnlyOnce)
{
    auto& tracker = service<TutorialProgressTracker>();
    take_messages();
    tracker.pawn_captured.emit(0);
    tracker.pawn_captured.emit(2);
    tracker.victory.emit(0);
    EXPECT_EQ(take_messages(), (std::vector<std::string>{"bravo", "bravo"}));
    EXPECT_TRUE(stored("firsts", "first_capture"));

    auto& again = tree.start_service<FirstTimeAchievements>();
    EXPECT_TRUE(again.is_unlocked("first_win"));
    EXPECT_FALSE(again.is_unlocked("first_barrier"));
    tips->reset_all();
    EXPECT_TRUE(stored("firsts", "first_capture")) << "only the tips are reset";
}
