/*
 * Keeps length and curve of each animation preset in one table. seconds gives the bare length,
 * played_seconds the length after quick, and time passes that on through Motion::dur.
 */
#include "game/widgets/motion/motion_presets.h"
#include "game/widgets/motion/motion.h"

namespace {

struct Timing {
    double seconds;
    Curve curve;
    // Such a row isn't put through quick.
    bool takes_its_time = false;
};

}

/// In the order of MotionPresets::Row.
static constexpr Timing TABLE[] = {
    {0.06, SINE_OUT}, // PRESS
    {0.12, BACK_OUT}, // RELEASE
    {0.2, BACK_OUT}, // POPUP_OPEN
    {0.15, SINE_IN}, // POPUP_CLOSE
    {0.25, CUBIC_OUT}, // SHEET
    {0.18, SINE_OUT}, // TAB_CHANGE
    {0.25, SINE_OUT}, // TOAST_IN
    {0.2, SINE_IN}, // TOAST_OUT
    {0.4, SINE_OUT, true}, // PROGRESS
    {0.6, LINEAR, true}, // COUNT
    {1.2, SINE_IN_OUT, true}, // WAIT_PULSE
    {0.3, LINEAR}, // ERROR_SHAKE
    {0.42, LINEAR, true}, // CELEBRATE_SLAM
    {0.55, LINEAR, true}, // CELEBRATE_DROP
    {0.32, LINEAR, true}, // CELEBRATE_STAMP
};

double MotionPresets::seconds(Row row)
{
    // The row is a bare index, so a new Row needs its entry at the same place in TABLE.
    return TABLE[row].seconds;
}

Curve MotionPresets::curve_of(Row row)
{
    return TABLE[row].curve;
}

double MotionPresets::played_seconds(Row row)
{
    // COUNT keeps its 0.6 s, while the 0.25 s of SHEET go through quick.
    return TABLE[row].takes_its_time ? seconds(row) : quick(seconds(row));
}

double MotionPresets::time(Row row)
{
    return Motion::dur(played_seconds(row));
}
