/*
 * Animates a ring by counting seconds: starting sets the elapsed time to 0 and turns processing
 * on, and each step adds to it until the duration is reached. An elapsed time of -1 means idle,
 * and then nothing is drawn.
 */
#include "game/interface/widgets/effects/shockwave_ring.h"
#include "engine/base/curve.h"
#include "engine/ui/draw/canvas.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/interface/widgets/motion/motion_presets.h"

bool ShockwaveRing::play(Color tint, float from_radius, float to_radius, double seconds, float width)
{
    stop();
    if (!is_in_tree() || Motion::reduced() || seconds <= 0)
        return false;
    _tint = tint;
    _from = from_radius;
    // Only the distance goes through the preset; the starting radius stays as given.
    _to = from_radius + MotionPresets::punch(to_radius - from_radius);
    _width = width;
    _seconds = seconds;
    _elapsed = 0;
    set_process(true);
    return true;
}

void ShockwaveRing::stop()
{
    _elapsed = -1;
    set_process(false);
    queue_redraw();
}

void ShockwaveRing::process(double seconds)
{
    _elapsed += seconds;
    if (_elapsed >= _seconds)
        stop();
    queue_redraw();
}

void ShockwaveRing::draw(Canvas& canvas)
{
    if (!is_playing())
        return;
    const float k = float(std::clamp(_elapsed / _seconds, 0.0, 1.0));
    const float radius = std::lerp(_from, _to, float(shape(double(k), CUBIC_OUT)));
    // Halfway, the width is down to 50 % but the opacity still at 75 %.
    canvas.ring(size() * 0.5f, radius, std::max(_width * (1 - k), 1.f), _tint.with_alpha(_tint.a * (1 - k * k)));
}
