/*
 * Covers its area with a tint at once, holds it briefly and then lets a tween take the opacity
 * down to 0.
 */
#include "game/interface/widgets/effects/screen_flash.h"
#include "game/interface/widgets/motion/motion.h"

ScreenFlash::ScreenFlash() : ColorFill({1, 1, 1, 0})
{
    place(anchors::FULL);
    set_pointer_mode(PointerMode::IGNORE);
}

void ScreenFlash::stop()
{
    _fade.kill();
    set_color(color().with_alpha(0));
}

Tween ScreenFlash::flash(Color tint, float peak)
{
    // Ends a fade that is still running, which would otherwise keep overwriting the new colour.
    stop();
    if (!is_in_tree() || Motion::reduced())
        return {};
    peak = std::clamp(peak, 0.f, 1.f);
    set_color(tint.with_alpha(peak));
    _fade = tween(this)
                .pause(HOLD_SECONDS)
                .value(peak, 0, [this, tint](double opacity) { set_color(tint.with_alpha(float(opacity))); })
                .over(FADE_SECONDS)
                .curve(QUAD_OUT);
    return _fade;
}
