#pragma once
#include <algorithm>
#include <cmath>

/// Levels are told in decibels: 0 as recorded, 6 lower half of it. From here on down there is nothing to hear.
inline constexpr double SILENT_DB = -80;

inline double decibels(double factor)
{
    return 20 * std::log10(std::max(factor, 0.0001));
}
/// Nothing at all at SILENT_DB.
inline float level_factor(double decibels)
{
    return decibels <= SILENT_DB ? 0 : float(std::pow(10, decibels / 20));
}
