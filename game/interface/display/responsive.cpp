/*
 * Answers layout questions from the current DisplayMetrics, looked up anew on each call. Where the
 * service is absent or has no size yet, fixed defaults describe a phone in portrait.
 */
#include "game/interface/display/responsive.h"

DisplayMetrics::SizeClass Responsive::width_class()
{
    const auto* metrics = find_service<DisplayMetrics>();
    return metrics ? metrics->width_class : DisplayMetrics::COMPACT;
}

DisplayMetrics::SizeClass Responsive::height_class()
{
    const auto* metrics = find_service<DisplayMetrics>();
    return metrics ? metrics->height_class : DisplayMetrics::MEDIUM;
}

bool Responsive::is_narrow()
{
    const auto* metrics = find_service<DisplayMetrics>();
    return metrics && metrics->viewport_size.x > 0 && metrics->viewport_size.x < DisplayMetrics::NARROW_DP;
}

bool Responsive::is_landscape()
{
    const auto* metrics = find_service<DisplayMetrics>();
    const bool is_known = metrics && metrics->viewport_size.x > 0 && metrics->viewport_size.y > 0;
    const Vec2 size = is_known ? metrics->viewport_size : PORTRAIT_REFERENCE;
    return size.x > size.y;
}

bool Responsive::is_squarish()
{
    constexpr float LEAST_WIDE = 1.45f; // width divided by height
    const auto* metrics = find_service<DisplayMetrics>();
    // `metrics` can't be null here: without it, `is_landscape` falls back to the portrait
    // reference and returns false. A view of 1024x768 passes, as 1024 is below 1.45 * 768 =
    // 1113.6; one of 1280x800 doesn't.
    return is_landscape() && height_class() != DisplayMetrics::COMPACT
        && metrics->viewport_size.x < LEAST_WIDE * metrics->viewport_size.y;
}

Sides Responsive::safe_insets()
{
    const auto* metrics = find_service<DisplayMetrics>();
    return metrics ? metrics->safe_insets : Sides();
}
