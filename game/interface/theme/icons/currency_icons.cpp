/*
 * Draws the currencies as round tokens from vector shapes, so they need no picture files. Each
 * public method keeps one icon in a local static, made by _token on the first call and copied to
 * the caller. Painting then goes through _draw_token, which stacks discs and the sign from back to
 * front on a grid of 24 units.
 */
#include "game/interface/theme/icons/currency_icons.h"
#include "game/interface/theme/icons/outline.h"

/// Draws a thick round token, lit from above: an edge, a face, a groove around the sign, and the raised sign.
static void _draw_token(Canvas& canvas, const Rect& rect, Color color, const Outline& sign, float opacity)
{
    const auto shade = [&](Color shaded) { return shaded.with_alpha(opacity); };
    const float unit = rect.size.x / 24;
    const Vec2 center = rect.center();
    // Radius and shift are in grid units. In a rect 48 wide a unit is 2, so radius 10.6 gives a
    // disc 42.4 wide.
    const auto disc = [&](float radius, Color top, Color bottom, float down = 0) {
        StyleBox box = StyleBox::flat(shade(top), 999);
        box.has_gradient = true;
        box.fill_below = shade(bottom);
        const float r = radius * unit;
        canvas.box(box, {center + Vec2(-r, down * unit - r), Vec2(2 * r)});
    };
    const Color dark = color.darkened(0.42f);
    // The edge lies 0.8 down and the face of the same radius 0.4 up, so 1.2 units of the edge show
    // below the face.
    disc(10.6f, dark, dark.darkened(0.15f), 0.8f);
    disc(10.6f, color.lightened(0.45f), color, -0.4f);
    // This gradient runs from dark to light, against that of the face, which makes the disc look
    // sunken.
    disc(8.4f, color.darkened(0.2f), color.lightened(0.12f), -0.4f);
    // The dark copy goes first and half a unit down. The light one then covers it half a unit up,
    // leaving a dark rim below the sign.
    sign.draw(canvas, {rect.position + Vec2(0, 0.5f * unit), rect.size}, shade(dark));
    sign.draw(canvas, {rect.position - Vec2(0, 0.5f * unit), rect.size}, shade(color.lightened(0.82f)));
}

static Icon _token(std::string name, const char* color, std::string_view sign)
{
    const auto outline = std::make_shared<Outline>(sign);
    Icon icon;
    icon.name = std::move(name);
    // Only the opacity of the tint is used, so a token keeps its own colour beside text of any
    // colour.
    icon.paint = [outline, color = Color::hex(color)](Canvas& canvas, const Rect& rect, Color tint) {
        _draw_token(canvas, rect, color, *outline, tint.a);
    };
    return icon;
}

Icon CurrencyIcons::coin()
{
    static const Icon icon = _token("coin", "#FFC21F",
        "M 7 9 L 9.7 11 L 12 6.8 L 14.3 11 L 17 9 L 16 15 L 8 15 Z M 8 16 L 16 16 L 16 17.3 L 8 17.3 Z");
    return icon;
}

Icon CurrencyIcons::gem()
{
    static const Icon icon = _token("gem", "#4FA3FF",
        "M 9.3 7.4 L 14.7 7.4 L 17.6 10.6 L 6.4 10.6 Z M 6.6 11.5 L 9.5 11.5 L 11.3 17 Z M 10.4 11.5 L 13.6 11.5 L 12 "
        "17.2 Z M 14.5 11.5 L 17.4 11.5 L 12.7 17 Z");
    return icon;
}

Icon CurrencyIcons::xp()
{
    static const Icon icon = _token("xp", "#35D07A",
        "M 12 6.2 L 13.6 9.7 L 17.6 10.1 L 14.7 12.9 L 15.5 16.7 L 12 14.8 L 8.5 16.7 L 9.3 12.9 L 6.4 10.1 L 10.4 9.7 "
        "Z");
    return icon;
}

Icon CurrencyIcons::energy()
{
    static const Icon icon =
        _token("energy", "#FF8A2B", "M 13.4 5.8 L 7.6 13 L 11.3 13 L 10.4 18.2 L 16.4 10.8 L 12.6 10.8 Z");
    return icon;
}

Icon CurrencyIcons::fragment()
{
    static const Icon icon = _token("fragment", "#B56BFF",
        "M 13.2 5.9 L 16 9.4 L 12.6 17.8 L 11.9 11.5 Z M 12.2 6.1 L 11 11.7 L 11.8 17.9 L 8 12.4 Z");
    return icon;
}
