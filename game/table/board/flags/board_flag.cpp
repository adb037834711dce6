/*
 * Shows either a text or a picture as a flag, with both nodes made at the start and only one
 * visible. `_visual` points to the visible one, and all fades go through it. Movement and growth
 * animate the flag node itself, while set_size() scales the two children, so the animations do not
 * overwrite the chosen size.
 */
#include "game/table/board/flags/board_flag.h"
#include "game/interface/widgets/motion/motion.h"

static constexpr float PIXEL_SIZE = 0.0026f;
// With the default half duration of 1 second, four bobs up and down take 8 seconds.
static constexpr int BOBS = 4;
static constexpr double APPEAR_SECONDS = 0.32;
static constexpr double VANISH_SECONDS = 0.22;

BoardFlag::BoardFlag(const BoardFlagTuning& tuning)
    : _tuning(tuning),
      _label(add<Text3D>()),
      _icon(add<Sprite3D>()),
      _visual(&_label)
{
    _icon.set_name("Icon");
    Sprite3D::Picture picture{.pixel_size = PIXEL_SIZE,
        .facing = tuning.billboard_enabled ? Facing::CAMERA : Facing::NONE,
        .tint = Color().with_alpha(float(tuning.opacity)),
        .priority = 5};
    _label.set_picture(picture);
    // The picture hangs in front of the pawns that it marks, from wherever they are seen, so that it hides no pawn
    // behind them.
    picture.pivot = {0.5f, -0.2f};
    _icon.set_picture(picture);
}

void BoardFlag::ready()
{
    // Without looping motion the flag stands at full size at once and does not bob.
    if (!Motion::loops())
        return;
    // Starts just above zero, because a scale of zero cannot be inverted.
    set_scale(0.01f);
    tween(this).scale(1).over(APPEAR_SECONDS).curve(BACK_OUT);
    // Read once when the flag enters the tree, so its position must be set before that; otherwise
    // it would bob around the wrong height.
    const float rest_height = position().y;
    tween(this)
        .height(rest_height + float(_tuning.levitate_amplitude))
        .over(_tuning.levitate_half_duration)
        .curve(SINE_IN_OUT)
        .then()
        .height(rest_height)
        .over(_tuning.levitate_half_duration)
        .curve(SINE_IN_OUT)
        .loops(BOBS);
}

void BoardFlag::_show(Sprite3D& visual)
{
    _label.set_visible(&visual == &_label);
    _icon.set_visible(&visual == &_icon);
    _visual = &visual;
}

void BoardFlag::set_text(std::string text, Color color)
{
    _label.set_writing({.text = std::move(text),
        .font_size = float(_tuning.font_size),
        .color = color,
        .outline = float(_tuning.outline_size),
        .outline_color = _tuning.outline_color});
    _show(_label);
}

void BoardFlag::set_icon(std::shared_ptr<Texture> image)
{
    auto picture = _icon.picture();
    // Makes a picture as high as the text: at font size 72, an image of 144 pixels gets half of
    // PIXEL_SIZE per pixel. A missing or empty image keeps the former pixel size, which avoids a
    // division by zero.
    if (image && image->height() > 0)
        picture.pixel_size = PIXEL_SIZE * float(_tuning.font_size) / float(image->height());
    picture.texture = std::move(image);
    _icon.set_picture(std::move(picture));
    _show(_icon);
}

void BoardFlag::set_size(float size)
{
    _label.set_scale(size);
    _icon.set_scale(size);
}

Tween BoardFlag::_blink(double half_duration, int loops)
{
    // Looks up `_visual` at each step, so a blink carries on if the flag changes from text to
    // picture meanwhile.
    const auto fade = [this](double opacity) { _fade(opacity); };
    return tween(static_cast<Node*>(this))
        .value(_tuning.opacity, _tuning.low_alpha, fade)
        .over(half_duration)
        .curve(SINE_IN_OUT)
        .then()
        .value(_tuning.low_alpha, _tuning.opacity, fade)
        .over(half_duration)
        .curve(SINE_IN_OUT)
        .loops(loops);
}

void BoardFlag::set_mode(Mode mode)
{
    _pulsing.kill();
    // A pulse that is cut off can leave the flag half faded, so full opacity is restored before
    // the new mode starts.
    _fade(_tuning.opacity);
    // A loop count of 0 repeats without end, until set_mode() kills the tween.
    if (mode == PULSE && Motion::loops())
        _pulsing = _blink(_tuning.pulse_half_duration, 0);
}

void BoardFlag::play_blink_burst(int cycles)
{
    _blinking.kill();
    _blinking = _blink(_tuning.blink_half_duration, cycles);
}

void BoardFlag::vanish()
{
    if (Motion::reduced())
        return queue_free();
    // Both would otherwise go on writing the opacity and fight with the fade below.
    _pulsing.kill();
    _blinking.kill();
    tween(this).scale(1.5f).over(VANISH_SECONDS).curve(CUBIC_OUT).call([this] { queue_free(); });
    tween(static_cast<Node*>(this))
        .value(_tuning.opacity, 0, [this](double opacity) { _fade(opacity); })
        .over(VANISH_SECONDS);
}
