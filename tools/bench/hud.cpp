#include "tools/bench/bench.h"
#include "tools/bench/seen_match.h"
#include <ctime>

static double _frames_per_second(SettingsManager::GraphicsQuality quality)
{
    SeenMatch match(quality, 0);
    return frames_per_second([&] { match.frame(); });
}

MEASURE(hud_fps_low, "frames a second of a match under its heads-up display at 1280 × 720, low tier")
{
    return _frames_per_second(SettingsManager::LOW);
}
MEASURE(hud_fps_high, "frames a second of a match under its heads-up display at 1280 × 720, high tier")
{
    return _frames_per_second(SettingsManager::HIGH);
}

/// Like the window's main loop: no frame runs before something is due.
MEASURE(
    hud_still_cpu_percent, "percent of one core used by a match under its heads-up display that waits for its player")
{
    SeenMatch match(SettingsManager::LOW, 1);
    for (int i = 0; i < 60 * 20; i++)
        match.frame();
    constexpr double LENGTH = 60;
    const std::clock_t start = std::clock();
    for (double now = 0; now < LENGTH;) {
        const double rest = std::clamp(match.tree.idle_time(), 1.0 / 60, LENGTH);
        match.frame(rest);
        now += rest;
    }
    return double(std::clock() - start) / CLOCKS_PER_SEC / LENGTH * 100;
}
