/*
 * Reports the frame rate of a low-tier match in which player 0 wins again and again.
 */
#include "game/interface/navigation/open.h"
#include "game/ludo/match/game_events.h"
#include "game/table/victory/open.h"
#include "tools/bench/bench.h"
#include "tools/bench/seen_match.h"

MEASURE(victory_fps_low, "frames a second while a victory is celebrated at 1280 × 720, low tier")
{
    SeenMatch match(SettingsManager::LOW, 1, [](Tree& tree) {
        open_navigation(tree);
        open_victory(tree);
    });
    // Five seconds pass first, so the start of the match is not counted.
    for (int i = 0; i < 60 * 5; i++)
        match.frame();
    int frame = 0;
    return frames_per_second([&] {
        constexpr int LENGTH = 60 * 4;
        // Announces the victory at frames 0, 240, 480 and so on.
        if (frame++ % LENGTH == 0)
            service<GameEvents>().game_over.emit({0});
        match.frame();
    });
}
