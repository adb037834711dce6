/*
 * Draws a track ring with an arc for the value and turns the whole control while it is shown.
 * Processing is switched by `shown_changed` and on enter; each step changes just the rotation,
 * while set_value queues a redraw.
 */
#include "game/interface/widgets/kit/circular_progress.h"
#include "engine/ui/draw/canvas.h"
#include <numbers>

static constexpr double FULL_TURN = 2 * std::numbers::pi;

CircularProgress::CircularProgress()
{
    shown_changed.connect(this, [this] { set_process(is_shown()); });
}

void CircularProgress::set_value(double value)
{
    _value = std::clamp(value, 0.0, 1.0);
    queue_redraw();
}

void CircularProgress::process(double seconds)
{
    // Wrapped at a full turn, so the angle stays small and precise.
    set_rotation(float(std::fmod(rotation() + seconds / spin_duration_sec * FULL_TURN, FULL_TURN)));
}

void CircularProgress::draw(Canvas& canvas)
{
    const float radius = (std::min(size().x, size().y) - ring_width) / 2;
    const float top = float(-FULL_TURN / 4);
    canvas.ring(size() * 0.5f, radius, ring_width, track_color);
    // Otherwise the two discs that round off the arc's ends would leave a dot at zero.
    if (_value == 0)
        return;
    const float end = top + float(_value * FULL_TURN);
    canvas.arc(size() * 0.5f, radius, top, end, ring_width, ring_color);
    for (const float angle : {top, end})
        canvas.disc(size() * 0.5f + radius * Vec2(std::cos(angle), std::sin(angle)), ring_width / 2, ring_color);
}
