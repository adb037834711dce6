/*
 * Gives the panels of the theme their boxes, by type name. add_surfaces() is the entry and calls
 * _add_dialogs() and _add_presence() on the way. Many boxes combine the helpers from ingredients.h
 * with the shades of ink::SURFACES. Variants such as the sheet or the navigation bar start as
 * copies of a finished box, so a change to the source box reaches them too.
 */
#include "game/interface/theme/ingredients.h"

static void _add_dialogs(Theme& theme)
{
    const StyleBox dialog = raised(lit(ink::SURFACES[3], 20), 28, 12, 0.36f);
    theme.type("DialogPanel", "Panel").box("panel", dialog);
    // raised() overwrites the shadow of the dialog, and the negative offset throws it upwards;
    // fill, gradient and border stay those of the dialog.
    StyleBox sheet = padded(raised(dialog, 28, -4, 0.36f), {24, 20, 12, 24});
    sheet.radii = {20, 20, 0, 0};
    theme.type("SheetPanel", "Panel").box("panel", sheet);
    const StyleBox menu = raised(lit(ink::SURFACES[3], 14), 16, 6, 0.28f);
    theme.type("Menu", "Panel").box("panel", padded(menu, Sides::all(6)));
    theme.type("Tooltip").box("panel", padded(menu, Sides::both(12, 8)));
}

/// The states differ in shape as well as in colour: disc, square, ring, thin ring.
static void _add_presence(Theme& theme)
{
    const Color line = ink::SURFACES[1];
    const auto dot = [&](std::string_view name, Color fill, Color edge, float radius, float width) {
        // The mark shrinks by 2 on each side, so this disc shows as a rim around it: a dot 14 wide
        // has a mark 10 wide.
        const StyleBox background = bordered(line, line, 999, 1);
        StyleBox mark = bordered(fill, edge, radius, width);
        mark.expand = Sides::all(-2);
        theme.type(name, "Panel").box("panel", stacked({background, mark}));
    };
    const Color green = Color::hex("#4ADE92"), blue = Color::hex("#5CC8FF");
    dot("StatusDotOnline", green, green, 999, 1);
    dot("StatusDotInGame", blue, blue, 2, 1);
    // Without a fill the background shows through, which leaves a ring.
    dot("StatusDotAway", ink::NONE, Color::hex("#FFB14A"), 999, 2.5f);
    dot("StatusDotOffline", ink::NONE, Color::hex("#A3ADD6"), 999, 1.5f);
}

void add_surfaces(Theme& theme)
{
    theme.type("Panel").box("panel", padded(lit(ink::SURFACES[1], 14), Sides::all(16)));
    StyleBox background = StyleBox::flat(ink::SURFACES[0]);
    background.has_gradient = true;
    background.fill_below = Color::hex("#0A1036");
    theme.type("Surface0", "Panel").box("panel", background);
    // Level 0 has its own box above because it fades to a colour of its own. The loop ends with
    // the last of the four surfaces.
    for (int level = 1; level < 4; level++)
        theme.type(fmt::format("Surface{}", level), "Panel")
            .box("panel", lit(ink::SURFACES[level], level < 3 ? 14 : 20));
    StyleBox bar = raised(lit(ink::SURFACES[1], 0), 16, 6, 0.28f);
    // lit() sets a border on all sides; this keeps a single line.
    bar.border = {0, 0, 0, 1};
    theme.type("BarPanel", "Panel").box("panel", bar);
    StyleBox nav = bar;
    nav.border = {0, 1, 0, 0};
    // Size and colour of the shadow stay those of the bar, but here it falls upwards.
    nav.shadow_offset = {0, -4};
    theme.type("NavBarPanel", "Panel").box("panel", nav);
    theme.type("NavIndicator", "Panel").box("panel", StyleBox::flat(ink::GOLD, 2));
    const StyleBox tag = StyleBox::flat(ink::WHITE.with_alpha(0.08f), 999);
    theme.type("TagPanel", "Panel").box("panel", padded(tag, Sides::both(8, 1)));
    _add_dialogs(theme);
    _add_presence(theme);

    theme.type("AvatarSurface", "Panel").box("panel", StyleBox::flat(ink::SURFACES[3], 999));
    theme.type("PlayerAvatar", "Panel")
        .box("panel", bordered(ink::SURFACES[3], ink::MOONLIGHT.with_alpha(0.5f), 999, 2));
    theme.type("CardVisual", "Panel").box("panel", {});
    theme.type("PricePill", "Panel").box("panel", padded(StyleBox::flat(ink::WHITE, 999), {6, 3, 12, 3}));
    theme.type("Tray", "Panel").box("panel", StyleBox::flat(ink::SURFACES[1], 14));
    theme.type("Paper", "Panel").box("panel", padded(paper(ink::WHITE), Sides::all(16)));
    // A disc with the edges of a sticker: ivory outside, dark inside.
    const StyleBox ivory = StyleBox::flat(Color::hex("#FFF6E3"), 999);
    // The disc is 4 smaller on each side, so the ivory box behind it stays visible as a ring 4
    // wide.
    StyleBox disc = bordered(ink::SURFACES[3], Color::hex("#1A1638"), 999, 4);
    disc.expand = Sides::all(-4);
    theme.type("HeldDisc", "Panel").box("panel", stacked({ivory, disc}));
    theme.type("SkeletonBlock", "Panel").box("panel", StyleBox::flat(ink::WHITE.with_alpha(0.16f), 7));
    theme.type("BadgePanel", "Panel").box("panel", StyleBox::flat(ink::CORAL, 999));
    theme.type("PlayerChipActive", "Panel").box("panel", bordered(ink::SURFACES[2], ink::GOLD, 999, 2));
    theme.type("DiePip", "Panel").box("panel", StyleBox::flat(ink::DARK, 999));
    theme.type("DiePipPenalty", "Panel").box("panel", StyleBox::flat(ink::CORAL, 999));

    // This variant sets no corner radius and has a height of its own; on_paper() has a light track
    // for the same type.
    theme.type("ProgressTrack", "ProgressBar")
        .box("track", StyleBox::flat(ink::WHITE.with_alpha(0.16f)))
        .box("fill", StyleBox::flat(ink::GOLD))
        .number("height", 8);
    theme.type("ProgressBar")
        .box("track", StyleBox::flat(ink::WHITE.with_alpha(0.16f), 999))
        .box("fill", StyleBox::flat(ink::GOLD, 999));
    theme.type("ScrollView").color("bar", ink::WHITE.with_alpha(0.35f));

    // Shades along the edges of a match, so that text there can be read on any board.
    const auto veil = [](float above, float below) {
        // `fill` is the upper colour and `fill_below` the lower; black at two opacities gives a
        // pure fade.
        StyleBox box = StyleBox::flat({0, 0, 0, above});
        box.has_gradient = true;
        box.fill_below = {0, 0, 0, below};
        return box;
    };
    theme.type("ScrimHudTop", "Panel").box("panel", veil(0.45f, 0));
    theme.type("ScrimHudBottom", "Panel").box("panel", veil(0, 0.45f));
    // A dark area with soft edges behind the text that says whose turn it is.
    StyleBox shade = StyleBox::flat(Color::hex("#0B102E").with_alpha(0.75f), 12);
    shade.expand = Sides::all(1); // no seam where it begins to fade
    StyleBox fading = StyleBox::flat(ink::NONE, 12);
    // The soft edge is the shadow of a box without a fill. It takes colour and opacity from the
    // shade, so shade.fill must be set first.
    fading.shadow_color = shade.fill;
    fading.shadow_size = 16;
    theme.type("TurnShade", "Panel").box("panel", stacked({fading, shade}));
}
