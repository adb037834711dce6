#pragma once
#include <algorithm>
#include <cmath>

/// Levels are in decibels: 0 is as recorded, and 6 less is half of that. From this level down, nothing can be heard.
inline constexpr double SILENT_DB = -80;

inline double decibels(double factor)
{
    return 20 * std::log10(std::max(factor, 0.0001));
}
/// Returns 0 at SILENT_DB and below.
inline float level_factor(double decibels)
{
    return decibels <= SILENT_DB ? 0 : float(std::pow(10, decibels / 20));
}
