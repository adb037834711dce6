#pragma once
#include "engine/files/record.h"

/// How the flags over the board look and move. Lengths are in the board's units, times in seconds.
struct BoardFlagTuning {
    // Text, with sizes in pixels; pictures have the same height
    double font_size = 72;
    double outline_size = 10;
    Color outline_color{0, 0, 0, 1};
    double opacity = 1;

    double height_offset = 0.3; ///< above the marked place
    bool billboard_enabled = true; ///< the flag faces the camera

    double low_alpha = 0.35; ///< opacity between two blinks
    double pulse_half_duration = 0.6;
    double blink_half_duration = 0.12;
    double levitate_amplitude = 0.05;
    double levitate_half_duration = 1;

    void read(Record& from);
};
