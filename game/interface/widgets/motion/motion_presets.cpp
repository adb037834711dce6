/*
 * Looks up the duration and curve of each kind of movement in one table, and derives the time for
 * which it is played: shortened by `speed_factor` unless the row keeps its duration, then 0 if
 * animations are turned off.
 */
#include "game/interface/widgets/motion/motion_presets.h"
#include "game/interface/widgets/motion/motion.h"

using Presets = MotionPresets;

namespace {

struct Timing {
    double seconds;
    Curve curve;
    bool keeps_duration = false;
};

}

/// In the order of MotionPresets::Row.
static constexpr Timing TABLE[] = {
    {Presets::PRESS_SECONDS, SINE_OUT},
    {Presets::RELEASE_SECONDS, BACK_OUT},
    {Presets::POPUP_OPEN_SECONDS, BACK_OUT},
    {Presets::POPUP_CLOSE_SECONDS, SINE_IN},
    {Presets::SHEET_SECONDS, CUBIC_OUT},
    {Presets::TAB_CHANGE_SECONDS, SINE_OUT},
    {Presets::TOAST_IN_SECONDS, SINE_OUT},
    {Presets::TOAST_OUT_SECONDS, SINE_IN},
    {Presets::PROGRESS_SECONDS, SINE_OUT, true},
    {Presets::COUNT_SECONDS, LINEAR, true},
    {Presets::WAIT_PULSE_SECONDS, SINE_IN_OUT, true},
    {Presets::ERROR_SHAKE_SECONDS, LINEAR},
    {Presets::CELEBRATE_SLAM_SECONDS, LINEAR, true},
    {Presets::CELEBRATE_DROP_SECONDS, LINEAR, true},
    {Presets::CELEBRATE_STAMP_SECONDS, LINEAR, true},
};

double MotionPresets::seconds(Row row)
{
    // The row is used as an index without a check, so a new `Row` needs its entry at the same
    // place.
    return TABLE[row].seconds;
}

Curve MotionPresets::curve_of(Row row)
{
    return TABLE[row].curve;
}

// SHEET takes 0.25 / 1.3 = 0.19 seconds, COUNT its full 0.6.
double MotionPresets::played_seconds(Row row)
{
    return TABLE[row].keeps_duration ? seconds(row) : quick(seconds(row));
}

double MotionPresets::time(Row row)
{
    return Motion::dur(played_seconds(row));
}
