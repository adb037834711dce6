/*
 * Draws a button with two states as a track with a round knob, centred in the control and measured
 * from the theme alone.
 */
#include "engine/ui/widgets/switch.h"
#include "engine/ui/draw/canvas.h"

Switch::Switch()
{
    set_toggle(true);
}

float Switch::content_width() const
{
    return theme_number("track_width");
}

float Switch::content_height(float) const
{
    return theme_number("track_height") + theme_box("normal").margin.total().y;
}

void Switch::draw(Canvas& canvas)
{
    const Vec2 track(theme_number("track_width"), theme_number("track_height"));
    const Vec2 corner = (size() - track) * 0.5f;
    StyleBox look = theme_box(is_on() ? "track_on" : "track");
    const float faded = is_disabled() ? 0.45f : 1;
    look.fill.a *= faded;
    look.border_color.a *= faded;
    canvas.box(look, {corner, track});
    const float radius = track.y / 2;
    // On a track of 50 by 30 the radius is 15, so the knob's centre is at x 15 when off and 35
    // when on.
    canvas.disc(
        corner + Vec2(is_on() ? track.x - radius : radius, radius), radius - 3, theme_color("knob").with_alpha(faded));
    draw_focus(canvas);
}
