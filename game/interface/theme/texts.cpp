/*
 * Sets fonts, sizes, line distances and colours of the game's text types, and builds a second,
 * small theme for light backgrounds. add_texts() first defines the basic roles through
 * _add_role(), then adds named variants that change a few values, such as a size or an outline.
 * on_paper() repeats some of these type names with darker colours and sets no fonts or sizes.
 */
#include "game/interface/theme/game_theme.h"
#include "game/interface/theme/ingredients.h"

/// `ratio` is the distance between lines, as a share of the text size.
static void _add_role(Theme& theme, std::string_view name, const Font& font, float size, float ratio)
{
    theme.type(name, "Label")
        .font("text", font)
        .number("text_size", size)
        .number("line_spacing", std::round(size * ratio - text_line_height(font, size)));
}

std::shared_ptr<const Theme> on_paper()
{
    // Built on the first call and shared by later callers, hence const.
    static const auto theme = [] {
        auto result = std::make_shared<Theme>();
        const Color secondary = Color::hex("#3B4A7A");
        for (const char* role : {"Label", "RowTitle", "FlatButton", "IconButton"})
            result->type(role).color("text", ink::DARK).color("text_pressed", ink::DARK);
        for (const char* role : {"BodyS", "Caption", "Section"})
            result->type(role).color("text", secondary);
        result->type("RowTag").color("text", Color::hex("#8A4B00"));
        result->type("Tokens")
            .color("text_primary", ink::DARK)
            .color("text_secondary", secondary)
            .color("text_muted", secondary.with_alpha(0.8f))
            .color("accent_primary", Color::hex("#8A4B00"))
            .color("accent_success", Color::hex("#17713F"));
        // The faint white track from add_surfaces() would vanish on white paper.
        result->type("ProgressTrack").box("track", StyleBox::flat(Color::hex("#DCE1FA")));
        return result;
    }();
    return theme;
}

void add_texts(Theme& theme)
{
    const Font heavy{.family = "display"}, bold{.bold = true};
    theme.type("Label").color("text", ink::WHITE).number("text_size", 17);
    _add_role(theme, "DisplayXL", heavy, 48, 1);
    _add_role(theme, "DisplayL", heavy, 34, 1.05f);
    _add_role(theme, "TitleM", heavy, 24, 1.1f);
    _add_role(theme, "TitleS", heavy, 19, 1.15f);
    _add_role(theme, "BodyM", bold, 17, 1.35f);
    _add_role(theme, "BodyS", {}, 15, 1.35f);
    _add_role(theme, "Caption", {}, 13, 1.3f);
    // Tabular digits have equal widths, so a changing number doesn't shift its neighbours.
    _add_role(theme, "Numeric", {.family = "display", .tabular_digits = true}, 22, 1);
    theme.type("HudChipName", "Label").font("text", bold).number("text_size", 15);
    theme.type("HudChipScore", "Numeric").number("text_size", 18);
    // Text over the board has a dark outline, which is invisible on the game's own surfaces.
    const Color edge = ink::DARK.with_alpha(0.7f);
    theme.type("HudTurnLabel", "TitleM").color("outline", edge).number("outline_size", 4);
    theme.type("HudTurnHelper", "BodyM").number("text_size", 16).color("outline", edge).number("outline_size", 3);
    theme.type("HistoryEntryDetail", "BodyS").number("text_size", 14);
    // Explanations are less prominent.
    for (const char* quiet : {"BodyS", "Caption"})
        theme.type(quiet).color("text", ink::WHITE.with_alpha(0.78f));
    // The heading above a tray.
    theme.type("Section", "Caption").font("text", bold).color("text", Color::hex("#A9B6EE"));
    theme.type("RowTitle", "BodyM").color("text", ink::WHITE.with_alpha(0.92f));
    theme.type("RowTag", "Caption").color("text", ink::GOLD);
    // The box of this type comes from add_surfaces().
    theme.type("Tooltip", "Label").color("text", ink::WHITE).number("text_size", 15);
}
