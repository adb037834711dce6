/*
 * Draws a track and a fill whose ends come either from the value or, in endless mode, from a phase
 * that process() advances.
 */
#include "engine/ui/widgets/progress_bar.h"
#include "engine/ui/draw/canvas.h"

void ProgressBar::set_value(double value)
{
    value = std::clamp(value, 0.0, _to);
    if (std::exchange(_value, value) != value)
        queue_redraw();
}

void ProgressBar::set_range(double to)
{
    _to = to;
    _value = std::min(_value, to);
    queue_redraw();
}

void ProgressBar::set_endless(bool endless)
{
    _is_endless = endless;
    set_process(endless);
    queue_redraw();
}

float ProgressBar::content_height(float) const
{
    return theme_number("height");
}

void ProgressBar::process(double seconds)
{
    // One pass takes 1.4 seconds; fmod wraps the phase back to below 1.
    _phase = std::fmod(_phase + seconds / 1.4, 1.0);
    queue_redraw();
}

void ProgressBar::draw(Canvas& canvas)
{
    const float height = theme_number("height");
    const float top = (size().y - height) / 2;
    canvas.box(theme_box("track"), {{0, top}, {size().x, height}});
    double from = 0, to = _to > 0 ? _value / _to : 0;
    if (_is_endless) {
        // A piece 0.35 long slides in at the left and out at the right: phase 0.2 gives 0 to 0.27,
        // phase 0.5 gives 0.325 to 0.675.
        from = std::max(0.0, _phase * 1.35 - 0.35);
        to = std::min(1.0, _phase * 1.35);
    }
    if (to <= from)
        return;
    // The bar is at least as long as it is high: its rounded ends need that space.
    const float length = std::max(float(to - from) * size().x, height);
    // Near the right end, the start moves back so that the minimum length still fits the track.
    canvas.box(theme_box("fill"), {{std::min(float(from) * size().x, size().x - length), top}, {length, height}});
}
