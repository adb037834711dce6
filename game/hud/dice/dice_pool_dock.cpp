/*
 * Fits the dice tray to the seat whose anchor it is given. apply_seat_anchor() repaints the frame
 * through _dress() when the seat changes, then turns the anchor's room into limits for the dice
 * row. The strip kept free for the confirming bar comes from an event that ready() listens to.
 */
#include "game/hud/dice/dice_pool_dock.h"
#include "engine/scene/tree.h"
#include "game/hud/dice/dice_pool_view.h"
#include "game/hud/turn/turn_validation_bar.h"
#include "game/rules/player_palette.h"
#include "game/theme/tokens.h"

DicePoolDock::DicePoolDock()
{
    set_pointer_mode(PointerMode::IGNORE);
    hide();
    _dress();
}

void DicePoolDock::ready()
{
    DiceTray::ready();
    service<GameEvents>().turn_validation_changed.connect(this, [this](int, const ValidationView& view) {
        // This just stores the strip; the dice get their new limits with the next
        // apply_seat_anchor().
        _reserved_cross = view.active ? TurnValidationBar::RESERVED_CROSS : 0;
    });
}

// A negative seat means nobody yet: neutral colours are used, and the palette is not asked for a
// seat it cannot have.
void DicePoolDock::_dress()
{
    const auto& palette = PlayerPalette::shared();
    const Color dark = _seat < 0 ? Tokens::color("surface_2") : palette.dark(_seat);
    const Color light = _seat < 0 ? Color() : palette.light(_seat);
    StyleBox tray = StyleBox::flat(dark.with_alpha(0.62f), Tokens::number("radius_l"));
    tray.border = Sides::all(2);
    tray.border_color = light.with_alpha(0.9f);
    tray.shadow_color = Tokens::color("elev_1_shadow");
    tray.shadow_size = Tokens::number("elev_1_size");
    tray.shadow_offset = {0, Tokens::number("elev_1_offset_y")};
    tray.margin = Sides::all(Tokens::number("space_2"));
    override_theme("panel", tray);
    _set_ghosts(light, 0.35f);
}

void DicePoolDock::apply_seat_anchor(const SeatAnchor& anchor)
{
    if (std::exchange(_seat, anchor.seat) != anchor.seat)
        _dress();
    // With limits of 300 by 120, margins of 16 in total each way and 40 reserved, the row gets 284
    // by 64. A limit below the margins would turn negative, hence the floor of NO_ROOM.
    const Vec2 room = anchor.local_limits() - theme_box("panel").margin.total() - Vec2(0, _reserved_cross);
    // Where there is no room at all, the dice are as small as they can be.
    constexpr float NO_ROOM = 1;
    if (pool_view)
        pool_view->set_row_limits(std::max(room.x, NO_ROOM), std::max(room.y, NO_ROOM));
}

float DicePoolDock::seat_band_align(float default_align) const
{
    return _reserved_cross > 0 ? 0 : default_align;
}
