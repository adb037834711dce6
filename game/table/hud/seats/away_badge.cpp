/*
 * Draws a ringed disc with an icon that floats over the corner of its parent, ignores the pointer
 * and stays hidden until its owner shows it.
 */
#include "game/table/hud/seats/away_badge.h"
#include "engine/ui/draw/canvas.h"
#include "game/interface/theme/icons/icon_catalog.h"

AwayBadge::AwayBadge()
{
    constexpr float ABOVE = 5; // above the control, but not beside it, where the next player is
    set_floating(true);
    set_pointer_mode(PointerMode::IGNORE);
    // The edges run from -5 to 15, so the badge is still 20 high but stands out 5 above the
    // control.
    place(anchors::TOP_LEFT, {0, -ABOVE, DIAMETER, DIAMETER - ABOVE});
    hide();
}

void AwayBadge::draw(Canvas& canvas)
{
    constexpr Color GROUND{0.07f, 0.09f, 0.14f}, AMBER{0.98f, 0.62f, 0.2f};
    canvas.disc(size() / 2.f, DIAMETER / 2, GROUND);
    canvas.ring(size() / 2.f, DIAMETER / 2, 1.5f, AMBER);
    if (const Icon icon = IconCatalog::glyph_texture("wifi-off"))
        icon.draw(canvas, {(size() - Vec2(ICON)) / 2.f, Vec2(ICON)}, AMBER);
}
