#include "game/widgets/theme/game_theme.h"

static const Color WHITE;
static const Color NONE{0, 0, 0, 0};
static const Color INK = Color::hex("#070C2A");
static const Color GOLD = Color::hex("#FFD21F");
static const Color AMBER = Color::hex("#E88A00");
static const Color CORAL = Color::hex("#D8324A");
static const Color SURFACES[] = {
    Color::hex("#101A4E"),
    Color::hex("#1A2668"),
    Color::hex("#233282"),
    Color::hex("#2A3C94"),
};

static void _add_tokens(Theme& theme)
{
    auto& tokens = theme.type("Tokens");
    tokens.color("accent_primary", GOLD)
        .color("accent_primary_dark", AMBER)
        .color("accent_success", Color::hex("#4ADE92"))
        .color("accent_info", Color::hex("#5CC8FF"))
        .color("accent_warning", Color::hex("#FFB14A"))
        .color("accent_danger", Color::hex("#FF6B7D"))
        .color("neutral_muted", Color::hex("#8D97C4"))
        .color("text_primary", WHITE)
        .color("text_secondary", WHITE.with_alpha(0.78f))
        .color("text_muted", WHITE.with_alpha(0.55f))
        .color("text_on_accent", INK)
        .color("scrim", {0, 0, 0, 0.6f});
    for (int level = 0; level < 4; level++)
        tokens.color(fmt::format("surface_{}", level), SURFACES[level]);
    for (int step : {1, 2, 3, 4, 5, 6, 8})
        tokens.number(fmt::format("space_{}", step), float(4 * step));
    tokens.number("radius_s", 8).number("radius_m", 14).number("radius_l", 20).number("radius_pill", 999);
    const std::tuple<float, float, float> elevations[] = {{6, 2, 0.2f}, {16, 6, 0.28f}, {28, 12, 0.36f}};
    for (int level = 1; const auto& [size, offset, opacity] : elevations) {
        const std::string name = fmt::format("elev_{}_", level++);
        tokens.number(name + "size", size).number(name + "offset_y", offset).color(name + "shadow", {0, 0, 0, opacity});
    }
}

// ---------------------------------------------------------------------------------------------------------------------

static void _add_texts(Theme& theme)
{
    const Font heavy{.family = "display"};
    theme.type("Label").color("text", WHITE).number("text_size", 17);
    theme.type("DisplayXL", "Label").font("text", heavy).number("text_size", 48);
    theme.type("DisplayL", "Label").font("text", heavy).number("text_size", 34);
    theme.type("TitleM", "Label").font("text", heavy).number("text_size", 25);
    theme.type("TitleS", "Label").font("text", heavy).number("text_size", 19);
    theme.type("BodyM", "Label").font("text", {.bold = true}).number("text_size", 17).number("line_spacing", 3);
    theme.type("BodyS", "Label").number("text_size", 15).number("line_spacing", 2);
    theme.type("Caption", "Label").number("text_size", 13);
    theme.type("Numeric", "Label").font("text", {.family = "display", .tabular_digits = true}).number("text_size", 22);
}

/// What shines from above on everything.
static const Color MOONLIGHT = Color::hex("#8FA6FF");

/// A little lighter at the upper edge, with a thin line of light around it.
static StyleBox _lit(Color fill, float radius)
{
    StyleBox box = StyleBox::flat(fill.mixed(MOONLIGHT, 0.1f), radius);
    box.has_gradient = true;
    box.fill_below = fill;
    box.border = Sides::all(1);
    box.border_color = MOONLIGHT.with_alpha(0.2f);
    return box;
}

static void _add_surfaces(Theme& theme)
{
    theme.type("Panel").box("panel", _lit(SURFACES[1], 14));
    StyleBox ground = _lit(SURFACES[0], 0);
    ground.border = {};
    theme.type("Surface0", "Panel").box("panel", ground);
    for (int level = 1; level < 4; level++)
        theme.type(fmt::format("Surface{}", level), "Panel").box("panel", _lit(SURFACES[level], level < 3 ? 14 : 20));

    StyleBox dialog = _lit(SURFACES[3], 28);
    dialog.shadow_size = 28;
    dialog.shadow_offset = {0, 12};
    dialog.shadow_color = {0, 0, 0, 0.36f};
    theme.type("DialogPanel", "Panel").box("panel", dialog);

    StyleBox sheet = dialog;
    sheet.radii = {28, 28, 0, 0};
    sheet.shadow_offset = {0, -4};
    sheet.margin = {24, 20, 12, 24};
    theme.type("SheetPanel", "Panel").box("panel", sheet);
    theme.type("ScrollView").color("bar", WHITE.with_alpha(0.35f));
}

// ---------------------------------------------------------------------------------------------------------------------

/// How deep a toy-like button stands out; pressed, it sinks nearly as far.
static constexpr float LIP = 4;
static constexpr float SINK = 3;

static StyleBox _key(Color face, Color lip, float height, float text_height, bool is_down)
{
    StyleBox box = StyleBox::flat(face.lightened(0.12f), 20);
    box.has_gradient = true;
    box.fill_below = face;
    box.border = {0, 1.5f, 0, 0};
    box.border_color = WHITE.with_alpha(0.45f);
    const float sunk = is_down ? SINK : 0;
    box.shadow_offset = {0, LIP - sunk};
    box.shadow_color = lip;
    box.expand = {0, -sunk, 0, sunk - LIP};
    const float room = height - LIP - text_height;
    box.margin = {24, room / 2 + sunk, 24, room / 2 + LIP - sunk};
    return box;
}

static StyleBox _focus_ring(float radius)
{
    StyleBox box = StyleBox::flat(NONE, radius + 3);
    box.border = Sides::all(3);
    box.border_color = WHITE.with_alpha(0.9f);
    box.expand = Sides::all(3);
    return box;
}

static void _add_key(Theme& theme, std::string_view name, Color face, Color lip, Color text, float height)
{
    const bool is_large = height > 50;
    const float text_size = is_large ? 22 : 18;
    const Font font{.family = is_large ? "display" : "text", .bold = true};
    const float line = text_line_height(font, text_size);
    const Color off = SURFACES[2].mixed(face, 0.25f);
    theme.type(name, "Button")
        .box("normal", _key(face, lip, height, line, false))
        .box("hover", _key(face.lightened(0.1f), lip, height, line, false))
        .box("pressed", _key(face.darkened(0.06f), lip, height, line, true))
        .box("disabled", _key(off, off.darkened(0.3f), height, line, false))
        .box("focus", _focus_ring(20))
        .font("text", font)
        .number("text_size", text_size)
        .color("text", text)
        .color("text_pressed", text)
        .color("text_disabled", WHITE.with_alpha(0.5f));
}

/// Flat, of a light that grows when the pointer comes near.
static void _add_quiet(Theme& theme, std::string_view name, float radius, float light, Sides margin)
{
    const auto box = [&](float opacity) {
        StyleBox made = StyleBox::flat(WHITE.with_alpha(opacity), radius);
        made.margin = margin;
        return made;
    };
    theme.type(name, "Button")
        .box("normal", box(light))
        .box("hover", box(light + 0.08f))
        .box("pressed", box(light + 0.16f))
        .box("disabled", box(light / 2))
        .box("focus", _focus_ring(radius))
        .font("text", {.bold = true})
        .number("text_size", 18)
        .color("text", WHITE)
        .color("text_pressed", WHITE)
        .color("text_disabled", WHITE.with_alpha(0.4f));
}

static void _add_buttons(Theme& theme)
{
    _add_key(theme, "CtaPrimary", GOLD, AMBER, INK, 56);
    _add_key(theme, "CtaSecondary", Color::hex("#4C63D2"), Color::hex("#2B3A96"), WHITE, 48);
    _add_key(theme, "CtaDestructive", CORAL, Color::hex("#8E1530"), WHITE, 48);
    const float line = text_line_height({.bold = true}, 18);
    _add_quiet(theme, "CtaTertiary", 20, 0, Sides::both(20, (48 - line) / 2));
    _add_quiet(theme, "IconButton", 999, 0.1f, Sides::both(12, (48 - line) / 2));
}

std::shared_ptr<const Theme> game_theme()
{
    static const auto theme = [] {
        auto made = std::make_shared<Theme>();
        _add_tokens(*made);
        _add_texts(*made);
        _add_surfaces(*made);
        _add_buttons(*made);
        return made;
    }();
    return theme;
}
