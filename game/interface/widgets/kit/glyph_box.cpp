/*
 * Draws one of three things in a centred square: an icon handed in directly, else the icon found
 * under the glyph's name, else the glyph itself as bold text. The setters store what they are
 * given and queue a redraw, and draw() makes the choice anew each time.
 */
#include "game/interface/widgets/kit/glyph_box.h"
#include "engine/ui/draw/canvas.h"
#include "game/interface/theme/icons/icon_catalog.h"

GlyphBox::GlyphBox(std::string glyph, float side, std::string tint_token) : _tint_token(std::move(tint_token))
{
    set_side(side);
    set_glyph(std::move(glyph));
}

void GlyphBox::set_glyph(std::string glyph)
{
    _glyph = std::move(glyph);
    _icon = IconCatalog::expect_glyph(_glyph);
    queue_redraw();
}

void GlyphBox::set_icon_name(std::string icon_name)
{
    set_glyph(std::move(icon_name));
    // Must follow the lookup in set_glyph(), whose result it reads. A later set_glyph() doesn't
    // show a hidden box again.
    set_visible(shows_icon());
}

void GlyphBox::set_side(float side)
{
    set_minimum_size(Vec2(std::clamp(side, 12.f, 96.f)));
}

void GlyphBox::set_icon(Icon icon)
{
    _own_icon = std::move(icon);
    queue_redraw();
}

void GlyphBox::set_tint_token(std::string token)
{
    _tint_token = std::move(token);
    queue_redraw();
}

void GlyphBox::set_tint(Color tint)
{
    _tint = tint;
    queue_redraw();
}

void GlyphBox::clear_tint()
{
    _tint.reset();
    queue_redraw();
}

void GlyphBox::draw(Canvas& canvas)
{
    // A stretched box doesn't enlarge its icon: with a side of 24 in a box of 40 by 30, the icon
    // starts at (8, 3).
    const float side = std::min(own_minimum_size().x, std::min(size().x, size().y));
    const Rect place{(size() - side) * 0.5f, Vec2(side)};
    const Color tint = _tint.value_or(theme_color(_tint_token, "Tokens"));
    if (_own_icon)
        return _own_icon.draw(canvas, place, {});
    if (_icon)
        return _icon.draw(canvas, place, IconCatalog::is_colored(_glyph) ? Color() : tint);
    const TextLayout text(_glyph, {.font = {.bold = true}, .size = side * 0.6f});
    canvas.layout(text, (size() - text.size()) * 0.5f, tint);
}
