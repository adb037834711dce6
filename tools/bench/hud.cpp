/*
 * Measures a match with its heads-up display: the frame rate at two graphics settings, and the
 * processor use while the match waits. Each measurement builds a `SeenMatch` of its own.
 */
#include "tools/bench/bench.h"
#include "tools/bench/seen_match.h"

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

MEASURE(
    hud_still_cpu_percent, "percent of one core used by a match under its heads-up display that waits for its player")
{
    SeenMatch match(SettingsManager::LOW, 1);
    // These 1,200 frames, 20 seconds at 60 a second, aren't measured. They give the match time to
    // settle.
    for (int i = 0; i < 60 * 20; i++)
        match.frame();
    return match.idle_cpu_percent(60);
}
