/*
 * Registers the looks of the controls that take input: text fields, drop-downs with their menu
 * rows, check boxes, switches and sliders. A few local colours, margins and boxes are shared
 * between them, so changing one of these restyles several controls at once. Gold marks what is
 * active or chosen throughout.
 */
#include "game/interface/theme/ingredients.h"

void add_fields(Theme& theme)
{
    const Sides margin = Sides::both(14, 12);
    const Color well = ink::DARK.with_alpha(0.45f);
    const Color line = ink::MOONLIGHT.with_alpha(0.4f);
    theme.type("TextField")
        .box("normal", padded(bordered(well, line, 14, 1.5f), margin))
        .box("focus", padded(bordered(well, ink::GOLD, 14, 2), margin))
        .box("disabled", padded(bordered(ink::NONE, line.with_alpha(0.2f), 14, 1.5f), margin))
        .color("text", ink::WHITE)
        .color("placeholder", ink::WHITE.with_alpha(0.6f))
        .color("selection", ink::GOLD.with_alpha(0.35f))
        .color("caret", ink::GOLD)
        .number("text_size", 17);
    theme.type("TextArea", "TextField");
    // Drop-downs repeat the boxes of a text field so that both match in a form: "pressed" here has
    // the same gold border of width 2 as "focus" there. A change to one has to be made in the
    // other as well.
    theme.type("DropDown", "Button")
        .box("normal", padded(bordered(well, line, 14, 1.5f), margin))
        .box("hover", padded(bordered(well, ink::WHITE.with_alpha(0.6f), 14, 1.5f), margin))
        .box("pressed", padded(bordered(well, ink::GOLD, 14, 2), margin))
        .box("disabled", padded(bordered(ink::NONE, line.with_alpha(0.2f), 14, 1.5f), margin))
        .number("text_size", 17);
    // The ring lies inside the row, since the menu clips everything outside.
    const StyleBox ring = bordered(ink::NONE, ink::WHITE.with_alpha(0.9f), 10, 3);
    // The four states differ only in their fill. Radius and padding stay the same, so the content
    // has no reason to move when a row is hovered or pressed.
    theme.type("MenuRow", "Button")
        .box("normal", padded(StyleBox::flat(ink::NONE, 10), Sides::both(12, 12)))
        .box("hover", padded(StyleBox::flat(ink::WHITE.with_alpha(0.1f), 10), Sides::both(12, 12)))
        .box("pressed", padded(StyleBox::flat(ink::WHITE.with_alpha(0.14f), 10), Sides::both(12, 12)))
        .box("disabled", padded(StyleBox::flat(ink::NONE, 10), Sides::both(12, 12)))
        .box("focus", ring)
        .color("text_pressed", ink::GOLD);

    // One empty box with padding serves all four states, since the state shows in "box" and
    // "box_on" instead.
    const StyleBox bare = padded({}, {0, 12, 0, 12});
    theme.type("CheckBox", "Button")
        .box("normal", bare)
        .box("hover", bare)
        .box("pressed", bare)
        .box("disabled", bare)
        .box("box", bordered(well, ink::WHITE.with_alpha(0.55f), 7, 2))
        .box("box_on", StyleBox::flat(ink::GOLD, 7))
        .color("text_pressed", ink::WHITE)
        .color("tick", ink::DARK)
        .number("text_size", 17);
    theme.type("Switch", "CheckBox")
        .box("track", bordered(well, ink::WHITE.with_alpha(0.45f), 999, 1.5f))
        .box("track_on", StyleBox::flat(ink::GOLD, 999))
        .color("knob", ink::WHITE);

    // The knob is the only part of the slider with a shadow, which lifts it off the track.
    StyleBox knob = StyleBox::flat(ink::WHITE, 999);
    knob.shadow_size = 6;
    knob.shadow_offset = {0, 2};
    knob.shadow_color = {0, 0, 0, 0.3f};
    theme.type("Slider")
        .box("track", StyleBox::flat(ink::WHITE.with_alpha(0.2f), 999))
        .box("fill", StyleBox::flat(ink::GOLD, 999))
        .box("knob", knob)
        .number("knob_size", 26);
}
