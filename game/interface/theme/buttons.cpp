/*
 * Fills the theme with the looks of the buttons, starting from add_buttons. The helpers turn
 * colours, radii and margins into a box for each state they style and register these under a type
 * name. Some return the type, so that the caller can replace single entries afterwards. Several
 * margins are worked out from the measured height of a line of text, so that text and margins add
 * up to a chosen height. The order matters for the dice, where the selected look copies boxes from
 * the plain one.
 */
#include "game/interface/theme/ingredients.h"
#include "game/interface/theme/style_box_orb.h"

/// How far a raised button stands out. When pressed, it sinks nearly as far.
static constexpr float LIP = 4;
// Must stay below LIP: the difference of 1 is the strip of lip still seen under a pressed button.
static constexpr float SINK = 3;

namespace {

struct RaisedLook {
    Color face, lip, text;
    // Includes the lip, so the face of a button of 48 is 44 high.
    float height = 48;
    float radius = 20;
    float side = 24; ///< from the edge to the text
};

}

static StyleBox _raised_box(const RaisedLook& look, Color face, Color lip, float text_height, bool is_down)
{
    StyleBox box = StyleBox::flat(face.lightened(0.05f), look.radius);
    box.has_gradient = true;
    box.fill_below = face.darkened(0.03f);
    box.border = {0, 1.5f, 0, 0};
    box.border_color = face.lightened(0.45f);
    const float sunk = is_down ? SINK : 0;
    box.shadow_offset = {0, LIP - sunk};
    box.shadow_color = lip;
    // The face moves but keeps its height. At rest it ends 4 above the bottom edge and the lip
    // reaches 4 below it. When pressed, it starts 3 lower and ends 1 above the edge, with a lip of
    // 1. Either way the lip ends exactly at the bottom edge.
    box.expand = {0, -sunk, 0, sunk - LIP};
    const float padding = (look.height - LIP - text_height) / 2;
    // The text sinks with the face, while the sum of the margins stays the same, so a press never
    // changes the layout. With a text height of 24 in a button of 48, top and bottom are 10 and 14
    // at rest, 13 and 11 when pressed.
    box.margin = {look.side, padding + sunk, look.side, padding + LIP - sunk};
    if (is_down)
        return box;
    // The box's own shadow is the lip. A soft shadow on the ground needs a second box.
    StyleBox soft_shadow = StyleBox::flat(ink::NONE, look.radius);
    // Drawn only at rest, since a pressed button returns above with just its short lip.
    soft_shadow.shadow_size = 10;
    soft_shadow.shadow_offset = {0, 5};
    soft_shadow.shadow_color = {0, 0, 0, 0.25f};
    return stacked({soft_shadow, box});
}

static Theme::Type& _add_raised(Theme& theme, std::string_view name, const RaisedLook& look)
{
    const bool is_large = look.height > 50;
    const float text_size = is_large ? 22 : 18;
    const Font font{.family = is_large ? "display" : "text", .bold = true};
    // Has to be measured with the same font and size that are registered below, or the margins no
    // longer add up to the height of the look.
    const float text_height = std::ceil(text_line_height(font, text_size));
    // Disabled buttons are flat.
    StyleBox flat = StyleBox::flat(ink::WHITE.with_alpha(0.07f), look.radius);
    // Ends where the raised face would end, leaving out the space of the lip. With the margins of
    // the raised box, the text stays in place when a button is disabled.
    flat.expand = {0, 0, 0, -LIP};
    flat.margin = _raised_box(look, look.face, look.lip, text_height, false).margin;
    // "Button" is the base of the other types here, so it gets no base itself.
    return theme.type(name, name == "Button" ? "" : "Button")
        .box("normal", _raised_box(look, look.face, look.lip, text_height, false))
        .box("hover", _raised_box(look, look.face.lightened(0.06f), look.lip, text_height, false))
        .box("pressed", _raised_box(look, look.face.darkened(0.06f), look.lip, text_height, true))
        .box("disabled", flat)
        .box("focus", focus_ring(look.radius))
        .font("text", font)
        .number("text_size", text_size)
        .color("text", look.text)
        .color("text_pressed", look.text)
        .color("text_disabled", ink::WHITE.with_alpha(0.5f));
}

/// A flat, translucent button, which becomes brighter under the pointer.
static Theme::Type& _add_quiet(Theme& theme, std::string_view name, float radius, float light, const Sides& margin)
{
    // The opacity is that of white over the background. A light of 0.1 gives 0.18 under the
    // pointer, 0.24 when pressed and 0.05 when disabled. With 0, the button has no visible
    // background until it is hovered or pressed.
    const auto box = [&](float opacity) {
        return padded(StyleBox::flat(ink::WHITE.with_alpha(opacity), radius), margin);
    };
    return theme.type(name, "Button")
        .box("normal", box(light))
        .box("hover", box(light + 0.08f))
        .box("pressed", box(light + 0.14f))
        .box("disabled", box(light / 2))
        .box("focus", focus_ring(radius))
        .font("text", {.bold = true})
        .number("text_size", 18)
        .color("text", ink::WHITE)
        .color("text_pressed", ink::WHITE)
        .color("text_disabled", ink::WHITE.with_alpha(0.4f));
}

/// Rows lie on a tray or directly on the screen. They only have a background of their own while hovered or pressed.
static void _add_rows(Theme& theme)
{
    const auto light = [](float opacity) { return StyleBox::flat(ink::WHITE.with_alpha(opacity), 14); };
    theme.type("ListRowButton", "Button")
        .box("normal", light(0))
        .box("hover", light(0.05f))
        .box("pressed", light(0.1f))
        .box("disabled", light(0))
        .box("focus", focus_ring(14))
        .color("text", ink::WHITE)
        .color("text_pressed", ink::WHITE);
    // Paper rows look the same with and without the pointer over them. Only a press darkens them.
    const Sides margin = Sides::both(0, 4);
    theme.type("PaperRow", "ListRowButton")
        .box("normal", padded(paper(ink::WHITE), margin))
        .box("hover", padded(paper(ink::WHITE), margin))
        .box("pressed", padded(paper(ink::WHITE.darkened(0.06f)), margin))
        .box("disabled", padded(paper(ink::WHITE), margin));
}

/// Large surfaces to press, such as cards and tiles. Their content has its own margins.
static Theme::Type& _add_tile(Theme& theme, std::string_view name, Color fill, Color border, float width = 1)
{
    const auto box = [&](float light, Color border_color) {
        StyleBox tile = lit(fill.lightened(light), 14);
        tile.border = Sides::all(width);
        tile.border_color = border_color;
        return tile;
    };
    // A border with an opacity of 0.22 goes to 0.42 on hover and 0.11 when disabled. The cap keeps
    // an opaque border from going above 1.
    return theme.type(name, "Button")
        .box("normal", box(0, border))
        .box("hover", box(0.03f, border.with_alpha(std::min(border.a + 0.2f, 1.f))))
        .box("pressed", box(0.06f, ink::GOLD))
        .box("disabled", box(0, border.with_alpha(border.a / 2)))
        .box("focus", focus_ring(14))
        .color("text", ink::WHITE)
        .color("text_pressed", ink::WHITE);
}

static void _add_tabs(Theme& theme)
{
    // The pill is less high than the area that reacts to a finger. Only the selected tab has a background: three of
    // them side by side would look like three buttons.
    const auto pill = [](StyleBox box) {
        box.expand = {0, -2, 0, -2};
        return padded(box, Sides::both(8, 0));
    };
    // The ring lies on the pill itself, since the strip clips everything outside.
    StyleBox ring = focus_ring(999);
    // An empty box is passed only to read the insets, so the ring follows if the height of the
    // pill is changed.
    ring.expand = pill({}).expand;
    theme.type("SegmentedTab", "Button")
        .box("normal", pill(StyleBox::flat(ink::NONE, 999)))
        .box("hover", pill(StyleBox::flat(ink::WHITE.with_alpha(0.08f), 999)))
        .box("pressed", pill(bordered(ink::SURFACES[2], ink::GOLD, 999, 2)))
        .box("disabled", pill(StyleBox::flat(ink::NONE, 999)))
        .box("focus", ring)
        .font("text", {.bold = true})
        .number("text_size", 16)
        .color("text", ink::WHITE.with_alpha(0.85f))
        .color("text_pressed", ink::GOLD)
        .color("text_disabled", ink::WHITE.with_alpha(0.4f));
}

static void _add_nav(Theme& theme)
{
    // A pressed tab gets no background, so the gold text alone sets it apart.
    const auto tab = [](float light) {
        return padded(StyleBox::flat(ink::WHITE.with_alpha(light)), Sides::both(6, 12));
    };
    theme.type("NavTabButton", "Button")
        .box("normal", tab(0))
        .box("hover", tab(0.06f))
        .box("pressed", tab(0))
        .box("focus", focus_ring(0))
        .font("text", {.bold = true})
        .number("text_size", 15)
        .color("text", ink::WHITE.with_alpha(0.78f))
        .color("text_pressed", ink::GOLD);
}

static void _add_dice(Theme& theme)
{
    const Color ivory = Color::hex("#F4F6FF");
    RaisedLook die{ivory, Color::hex("#A9B4DE"), ink::DARK};
    die.radius = 13;
    die.side = 12;
    _add_raised(theme, "DieButton", die);
    die.lip = ink::AMBER;
    _add_raised(theme, "DieButtonSelected", die);
    // The radius of 16 is the die's 13 plus the 3 by which the ring is expanded, so the ring runs
    // parallel to the corners.
    StyleBox chosen = bordered(ink::NONE, ink::GOLD, 16, 3);
    chosen.expand = {3, 3, 3, 3};
    for (const char* state : {"normal", "hover"}) {
        // The result of find is used directly, so "DieButton" must already have both boxes.
        // Padding with the margin of the face keeps the content where it is on a plain die.
        const StyleBox face = *theme.find<StyleBox>("DieButton", state);
        theme.type("DieButtonSelected").box(state, padded(stacked({face, chosen}), face.margin));
    }
}

/// Round, glossy buttons over the board.
static void _add_orbs(Theme& theme)
{
    const float text_height = std::ceil(text_line_height({.bold = true}, 18));
    // Both margins and one line of text add up to a height of 56.
    const Sides margin = Sides::both(14, (56 - text_height) / 2);
    StyleBoxOrb orb;
    orb.face_top = ink::GOLD.lightened(0.25f);
    orb.face_bottom = ink::GOLD;
    orb.lip_color = ink::AMBER;
    // The copies are taken once the common colours are set, so each state below changes only what
    // differs. A colour set on orb after this line would not reach them.
    StyleBoxOrb hovered = orb, pressed = orb, disabled = orb;
    hovered.face_bottom = orb.face_top;
    // Sinks by the whole depth of the lip, unlike the raised buttons, which keep a strip of it.
    pressed.sink = orb.lip_depth;
    disabled.face_top = disabled.face_bottom = ink::SURFACES[2];
    disabled.lip_color = ink::SURFACES[1];
    disabled.rim_color = ink::WHITE.with_alpha(0.2f);
    theme.type("RollButton", "Button")
        .box("normal", padded(orb.box(), margin))
        .box("hover", padded(hovered.box(), margin))
        .box("pressed", padded(pressed.box(), margin))
        .box("disabled", padded(disabled.box(), margin))
        .box("focus", focus_ring(999))
        .font("text", {.bold = true})
        .number("text_size", 18)
        .color("text", ink::DARK)
        .color("text_pressed", ink::DARK)
        .color("text_disabled", ink::WHITE.with_alpha(0.5f));
}

void add_buttons(Theme& theme)
{
    const RaisedLook common{ink::BLUE, Color::hex("#27357F"), ink::WHITE};
    // _add_raised sets the pressed text to the normal text colour, and this replaces it with gold.
    // "CtaSecondary" shares the look but keeps its white text.
    _add_raised(theme, "Button", common).color("text_pressed", ink::GOLD).number("icon_size", 24);
    // The height of 56 also selects the display font and the larger text, since it is above 50.
    _add_raised(theme, "CtaPrimary", {ink::GOLD, ink::AMBER, ink::DARK, 56});
    RaisedLook round{ink::GOLD, ink::AMBER, ink::DARK};
    round.radius = 999;
    round.side = 12;
    _add_raised(theme, "SendButton", round);
    _add_raised(theme, "CtaSecondary", common);
    _add_raised(theme, "CtaDestructive", {ink::CORAL, Color::hex("#7C1029"), ink::WHITE});

    // Gives quiet buttons with one line of text a height of 48, the same as the common raised
    // ones. The font and size must match those in _add_quiet.
    const float padding = (48 - std::ceil(text_line_height({.bold = true}, 18))) / 2;
    _add_quiet(theme, "CtaTertiary", 20, 0, Sides::both(20, padding));
    _add_quiet(theme, "FlatButton", 12, 0, Sides::both(12, padding));
    _add_quiet(theme, "IconButton", 999, 0.1f, Sides::all(12));
    _add_quiet(theme, "BackButton", 999, 0.1f, Sides::all(12));
    _add_quiet(theme, "AvatarButton", 999, 0, {});
    _add_quiet(theme, "AccountCard", 999, 0.1f, {4, 4, 14, 4});
    _add_quiet(theme, "TierBadgeButton", 14, 0, Sides::all(4));

    // Starts from a quiet type and replaces three of its boxes with dark ones, which become denser
    // on hover and press instead of brighter. The disabled box stays that of a light of 0, so a
    // disabled well has no visible background.
    const auto add_well = [&](std::string_view name, const Sides& margin) -> Theme::Type& {
        const auto well = [&](float opacity) {
            return padded(StyleBox::flat(ink::DARK.with_alpha(opacity), 999), margin);
        };
        return _add_quiet(theme, name, 999, 0, margin)
            .box("normal", well(0.5f))
            .box("hover", well(0.65f))
            .box("pressed", well(0.8f));
    };
    add_well("CounterPill", {5, 3, 12, 3}).number("icon_size", 24).number("gap", 6);
    add_well("CounterPillSmall", {6, 3, 10, 3}).number("icon_size", 18).number("gap", 4).number("text_size", 12);
    add_well("BoardIconButton", Sides::all(12)); // also visible over the board

    const Color border_color = ink::MOONLIGHT.with_alpha(0.22f);
    _add_rows(theme);
    _add_tile(theme, "RailTileButton", ink::SURFACES[1], border_color);
    _add_tile(theme, "CardButton", ink::SURFACES[1], border_color);
    _add_tile(theme, "CardHighlight", Color::hex("#33308C"), ink::GOLD, 2);
    _add_tabs(theme);
    _add_nav(theme);
    _add_dice(theme);
    _add_orbs(theme);
}
