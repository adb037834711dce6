/*
 * Loads which firsts are already stored, then turns signals of the progress tracker into
 * congratulations. The set in memory decides whether a first is new, so each id is looked up in
 * the file before its signal is connected.
 */
#include "game/table/tutorial/first_time_achievements.h"
#include "engine/files/config_file.h"
#include "engine/scene/tree.h"
#include "game/ludo/match/turns/turn_manager.h"
#include "game/table/tutorial/tutorial_file.h"
#include "game/table/tutorial/tutorial_progress_tracker.h"

static constexpr char SECTION[] = "firsts";

void FirstTimeAchievements::ready()
{
    const ConfigFile file(TUTORIAL_FILE);
    auto& tracker = service<TutorialProgressTracker>();
    const auto watch = [&](Signal<int>& achieved, std::string id, std::string message) {
        if (bool_in(file.section(SECTION), id))
            _unlocked.insert(id);
        achieved.connect(this, [this, id, message] { _unlock(id, message); });
    };
    watch(tracker.pawn_captured, "first_capture", "Bravo ! Première capture !");
    watch(tracker.barrier_formed, "first_barrier", "Bien joué ! Ta première barrière !");
    watch(tracker.pawn_finished, "first_home_arrival", "Bravo ! Premier pion arrivé au centre !");
    watch(tracker.victory, "first_win", "Bravo ! Première victoire !");
}

/// Waits for the board, as the match is ahead of it.
Task<> FirstTimeAchievements::_unlock(std::string id, std::string message)
{
    // The insertion fails for a known id, so a repeated signal ends here even while the first
    // message still waits.
    if (!_unlocked.insert(id).second)
        co_return;
    ConfigFile file(TUTORIAL_FILE);
    file.set(SECTION, id, true);
    file.save();
    // Saved before this wait, so that leaving the match can't lose the achievement.
    co_await service<TurnManager>().all_shown();
    service<GameEvents>().tutorial_congrats.emit(message);
}
