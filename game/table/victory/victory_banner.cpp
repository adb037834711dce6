/*
 * Draws a ribbon that unrolls from its middle: a band with a forked tail at each end. Everything
 * depends on `_unfurl`, which `snap` sets at once and `play_unfurl` animates. The tails are drawn
 * first, so that the band covers their inner ends.
 */
#include "game/table/victory/victory_banner.h"
#include "engine/ui/draw/canvas.h"
#include "game/interface/widgets/motion/motion.h"

void VictoryBanner::set_colors(Color main, Color dark)
{
    _band_color = main;
    _tail_color = main.mixed(dark, 0.55f);
    _fold_color = dark.darkened(0.35f);
    queue_redraw();
}

void VictoryBanner::set_band_width(float width)
{
    if (std::exchange(_band_width, width) != width)
        queue_redraw();
}

void VictoryBanner::_set_unfurl(float unfurl)
{
    _unfurl = unfurl;
    queue_redraw();
}

void VictoryBanner::snap(bool shown)
{
    // A running animation would overwrite the new value.
    _unfurling.kill();
    _set_unfurl(shown ? 1 : 0);
}

void VictoryBanner::play_unfurl(double seconds)
{
    // With reduced motion the banner is complete at once; otherwise it starts rolled up.
    snap(Motion::reduced());
    if (!Motion::reduced())
        _unfurling = tween(this).value(0, 1, [this](double k) { _set_unfurl(float(k)); }).over(seconds).curve(BACK_OUT);
}

/// The tail hangs a little lower than the band and has a forked end. A fold connects the two.
void VictoryBanner::_draw_tail(Canvas& canvas, float side) const
{
    const float height = 0.78f * size().y, top = (size().y - height) / 2, bottom = top + height;
    // BACK_OUT overshoots 1 for a moment. The band and its edge follow that, but the tail's length
    // is clamped.
    const float length = 0.62f * height * std::clamp(_unfurl, 0.f, 1.f);
    if (length < 2)
        return;
    // The notch is at most half the tail, so a tail of 10 that is still growing has a notch of 5.
    const float drop = 0.24f * height, inset = 0.34f * height, notch = std::min(0.26f * height, length / 2);
    const float edge = size().x / 2 + side * _band_width / 2 * _unfurl;
    const float inner = edge - side * inset, outer = edge + side * length;
    const Vec2 tail[] = {{inner, top + drop}, {outer, top + drop}, {outer - side * notch, (top + bottom) / 2 + drop},
        {outer, bottom + drop}, {edge, bottom + drop}};
    canvas.push({.origin = {0, 4}});
    canvas.polygon(tail, {0, 0, 0, 0.22f});
    canvas.pop();
    canvas.polygon(tail, _tail_color);
    // The tail's inner side slants from `inner` to `edge`, and the fold fills the piece of it
    // below the band. At a height of 100, `drop` is 24 and `inset` 34, so the fold starts 34 · 24
    // / 100 ≈ 8 inside the edge.
    const Vec2 fold[] = {{edge, bottom}, {edge - side * inset * drop / height, bottom}, {edge, bottom + drop}};
    canvas.polygon(fold, _fold_color);
}

void VictoryBanner::draw(Canvas& canvas)
{
    if (_unfurl <= 0.001f)
        return;
    _draw_tail(canvas, -1);
    _draw_tail(canvas, 1);
    const float height = 0.78f * size().y, width = _band_width * _unfurl;
    const Rect band{{(size().x - width) / 2, (size().y - height) / 2}, {width, height}};
    const auto strip = [&](float from, float thickness, Color color) {
        canvas.rect({band.position + Vec2(0, from), {width, thickness}}, color);
    };
    // The shadow lies 5 lower, so only its bottom strip remains visible under the band.
    strip(5, height, {0, 0, 0, 0.25f});
    strip(0, height, _band_color);
    strip(0.1f * height, std::max(0.07f * height, 2.f), {1, 1, 1, 0.22f});
    const float shade = std::max(0.08f * height, 2.f);
    strip(height - shade, shade, {0, 0, 0, 0.18f});
}
