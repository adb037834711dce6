/*
 * Copies the box of a theme surface, gives it a shadow and corners from tokens and sets it on the
 * panel; an unknown surface leaves the panel unchanged.
 */
#include "game/interface/widgets/kit/elevation.h"
#include "engine/ui/control.h"
#include "game/interface/theme/game_theme.h"
#include "game/interface/theme/tokens.h"

void Elevation::apply(Control& panel, std::string_view surface, int level, std::string_view radius_token)
{
    const StyleBox* found = game_theme()->find<StyleBox>(surface, "panel");
    if (!found)
        return;
    StyleBox box = *found;
    // Keeps the panel's own margin, so its content stays in place.
    box.margin = panel.theme_box("panel").margin;
    if (level >= 1 && level <= 3) {
        // Level 2 reads "elev_2_size", "elev_2_offset_y" and "elev_2_shadow".
        const std::string token = fmt::format("elev_{}_", level);
        box.shadow_size = Tokens::number(token + "size");
        box.shadow_offset = {0, Tokens::number(token + "offset_y")};
        box.shadow_color = Tokens::color(token + "shadow");
    }
    if (!radius_token.empty())
        box.round(Tokens::number(radius_token));
    panel.override_theme("panel", box);
}
