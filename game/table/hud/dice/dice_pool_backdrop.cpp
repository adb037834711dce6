/*
 * Dresses the dice tray in the colours of the seat whose turn it is. A change of seat starts a
 * colour fade and a short pop, both built on _apply(), which writes the whole panel style and
 * remembers the colours it used. Visibility depends on whether the tray holds the row of dice.
 */
#include "game/table/hud/dice/dice_pool_backdrop.h"
#include "engine/ui/control_tween.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/ludo/rules/player_palette.h"

DicePoolBackdrop::DicePoolBackdrop()
{
    hide();
    // Neutral colours until the first seat is set.
    _apply({Tokens::color("surface_2"), Color()});
}

void DicePoolBackdrop::set_seat(int player_id)
{
    constexpr float FILL_DARKEN = 0.15f; // from the seat's colour to its dark one
    constexpr double COLOR_FADE = 0.28, POP_DURATION = 0.3;
    constexpr float POP_SCALE = 1.08f;
    const int former = std::exchange(_seat, player_id);
    if (former == player_id)
        return;
    const auto& palette = PlayerPalette::shared();
    const Colors next{palette.main(player_id).mixed(palette.dark(player_id), FILL_DARKEN), palette.light(player_id)};
    // A fade still running would overwrite the new colours, also when they are applied directly
    // below.
    _fading.kill();
    set_visible(holds_row());
    // The first seat has no former colours to fade from, so it is applied at once.
    if (former < 0 || Motion::reduced() || !is_in_tree())
        return _apply(next);
    // The starting colours are copied because each step overwrites `_colors`. A fade that is
    // interrupted thus continues from the mixture on the screen.
    const auto fade = [this, from = _colors, next](double k) {
        _apply({from.dark.mixed(next.dark, float(k)), from.light.mixed(next.light, float(k))});
    };
    _fading = tween(static_cast<Node*>(this)).value(0, 1, fade).over(Motion::dur(COLOR_FADE)).curve(SINE_OUT);
    _popping.kill();
    set_scale(POP_SCALE);
    _popping = tween(*this).scale(1).over(Motion::dur(POP_DURATION)).curve(BACK_OUT);
}

/// Hides the backdrop while the dice are elsewhere.
void DicePoolBackdrop::children_change()
{
    DiceTray::children_change();
    set_visible(_seat >= 0 && holds_row());
}

void DicePoolBackdrop::_apply(const Colors& colors)
{
    constexpr float FILL_ALPHA = 0.92f, BORDER_ALPHA = 0.95f, GHOST_ALPHA = 0.7f;
    constexpr float PADDING = 8;
    _colors = colors;
    StyleBox tray = StyleBox::flat(colors.dark.with_alpha(FILL_ALPHA), Tokens::number("radius_l"));
    tray.border = Sides::all(3);
    tray.border_color = colors.light.with_alpha(BORDER_ALPHA);
    tray.shadow_color = Tokens::color("elev_1_shadow");
    tray.shadow_size = Tokens::number("elev_1_size");
    tray.shadow_offset = {0, Tokens::number("elev_1_offset_y")};
    tray.margin = Sides::all(PADDING);
    override_theme("panel", tray);
    _set_ghosts(colors.light, GHOST_ALPHA);
}
