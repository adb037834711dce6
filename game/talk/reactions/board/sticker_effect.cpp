#include "game/talk/reactions/board/sticker_effect.h"
#include "game/interface/widgets/motion/motion.h"

StickerEffect::StickerEffect(std::shared_ptr<Texture> picture)
{
    const float pixels = picture ? std::max(picture->size().y, 1.f) : 1;
    _picture.set_picture({.texture = std::move(picture),
        .pixel_size = HEIGHT / pixels,
        .facing = Facing::CAMERA,
        .is_seen_through_walls = true,
        .priority = 11});
    _picture.set_scale(0);
}

void StickerEffect::play(Vec3 drift)
{
    _playing = _play(position() + drift + UP * RISE);
}

Task<> StickerEffect::_play(Vec3 target)
{
    constexpr double POP = 0.14, SETTLE = 0.12, WAY = 0.5, HOLD = 1.1, FLOAT = 0.45, FADE = 0.2;
    constexpr float OVERSHOOT = 1.2f, LIFT = 0.04f, BREATH = 1.06f;
    if (Motion::reduced()) {
        set_position(target);
        _picture.set_scale(1);
        co_await seconds(POP / 2 + WAY + HOLD);
        co_return queue_free();
    }
    _pop = tween(_picture).scale(OVERSHOOT).over(POP).curve(BACK_OUT).then().scale(1).over(SETTLE).curve(SINE_IN_OUT);
    _rise = tween(*this).position(target).over(WAY).delay(POP / 2).curve(CUBIC_OUT);
    co_await _rise;
    _floating = tween(_picture)
                    .height(LIFT)
                    .scale(BREATH)
                    .over(FLOAT)
                    .curve(SINE_IN_OUT)
                    .then()
                    .height(0)
                    .scale(1)
                    .over(FLOAT)
                    .curve(SINE_IN_OUT)
                    .loops(0);
    co_await seconds(HOLD);
    co_await _shrink(FADE);
}

Task<> StickerEffect::_shrink(double length)
{
    for (Tween* tween : {&_pop, &_rise, &_floating})
        tween->kill();
    co_await tween(_picture).scale(0).over(length).curve(BACK_IN);
    queue_free();
}

void StickerEffect::dismiss()
{
    constexpr double SOON = 0.12;
    if (std::exchange(_is_dismissed, true))
        return;
    _playing.cancel();
    _shrink(SOON);
}
