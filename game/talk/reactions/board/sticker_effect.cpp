/*
 * Shows a sticker that removes itself. The node does the rising, while the picture inside it does
 * the popping and floating, so the two movements don't disturb each other. play() starts the
 * sequence in _play(), which ends in _shrink(); dismiss() cancels it and goes to _shrink()
 * directly.
 */
#include "game/talk/reactions/board/sticker_effect.h"
#include "game/interface/widgets/motion/motion.h"

StickerEffect::StickerEffect(std::shared_ptr<Texture> picture)
{
    // Read before the texture is moved away below. The minimum of 1 avoids a division by zero; a
    // picture 250 pixels high gets 0.5 / 250 = 0.002 units per pixel.
    const float pixels = picture ? std::max(picture->size().y, 1.f) : 1;
    _picture.set_picture({.texture = std::move(picture),
        .pixel_size = TARGET_HEIGHT / pixels,
        .facing = Facing::CAMERA,
        .is_seen_through_walls = true,
        .priority = 11});
    // Invisible until play() is called.
    _picture.set_scale(0);
}

void StickerEffect::play(Vec3 drift)
{
    _playing = _play(position() + drift + UP * RISE_HEIGHT);
}

Task<> StickerEffect::_play(Vec3 target)
{
    constexpr double POP_DURATION = 0.14, SETTLE_DURATION = 0.12, RISE_DURATION = 0.5, HOLD_DURATION = 1.1;
    constexpr double LEVITATE_HALF_DURATION = 0.45, FADE_DURATION = 0.2;
    constexpr float POP_OVERSHOOT_SCALE = 1.2f, LEVITATE_AMPLITUDE = 0.04f, BREATHE_SCALE = 1.06f;
    if (Motion::reduced()) {
        set_position(target);
        _picture.set_scale(1);
        // 0.07 + 0.5 + 1.1 = 1.67 seconds, as long as the animated sticker stays before it
        // shrinks.
        co_await seconds(POP_DURATION / 2 + RISE_DURATION + HOLD_DURATION);
        co_return queue_free();
    }
    _pop = tween(_picture)
               .scale(POP_OVERSHOOT_SCALE)
               .over(POP_DURATION)
               .curve(BACK_OUT)
               .then()
               .scale(1)
               .over(SETTLE_DURATION)
               .curve(SINE_IN_OUT);
    // The rise ends after 0.57 seconds and the pop after 0.26, so the pop has finished with the
    // scale when the floating takes it over.
    _rise = tween(*this).position(target).over(RISE_DURATION).delay(POP_DURATION / 2).curve(CUBIC_OUT);
    co_await _rise;
    _floating = tween(_picture)
                    .height(LEVITATE_AMPLITUDE)
                    .scale(BREATHE_SCALE)
                    .over(LEVITATE_HALF_DURATION)
                    .curve(SINE_IN_OUT)
                    .then()
                    .height(0)
                    .scale(1)
                    .over(LEVITATE_HALF_DURATION)
                    .curve(SINE_IN_OUT)
                    .loops(0);
    co_await seconds(HOLD_DURATION);
    co_await _shrink(FADE_DURATION);
}

Task<> StickerEffect::_shrink(double length)
{
    // These tweens may still be changing the picture's scale and would work against the shrinking.
    for (Tween* tween : {&_pop, &_rise, &_floating})
        tween->kill();
    co_await tween(_picture).scale(0).over(length).curve(BACK_IN);
    queue_free();
}

void StickerEffect::dismiss()
{
    constexpr double DISMISS_DURATION = 0.12;
    if (std::exchange(_is_dismissed, true))
        return;
    // Otherwise _play() would continue and start its own shrinking as well.
    _playing.cancel();
    _shrink(DISMISS_DURATION);
}
