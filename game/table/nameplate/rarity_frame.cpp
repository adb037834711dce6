/*
 * Turns a rarity into its theme colour and builds a box whose border has that colour and whose
 * background has it faintly.
 */
#include "game/table/nameplate/rarity_frame.h"
#include "game/interface/theme/tokens.h"

Color rarity_color(int rarity)
{
    return Tokens::color(Rarity::color_token(rarity));
}

StyleBox rarity_box(int rarity)
{
    const Color color = rarity_color(rarity);
    StyleBox box = StyleBox::flat(color.with_alpha(0.1f), 12);
    box.border = Sides::all(float(Rarity::border_width(rarity)));
    box.border_color = color;
    box.margin = Sides::all(8);
    return box;
}
