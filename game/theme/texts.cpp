#include "game/theme/ingredients.h"

/// `ratio`: from line to line, as a share of the size.
static void _add_role(Theme& theme, std::string_view name, const Font& font, float size, float ratio)
{
    theme.type(name, "Label")
        .font("text", font)
        .number("text_size", size)
        .number("line_spacing", std::round(size * ratio - text_line_height(font, size)));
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
    _add_role(theme, "Numeric", {.family = "display", .tabular_digits = true}, 22, 1);
    theme.type("HudChipName", "Label").font("text", bold).number("text_size", 15);
    theme.type("HudChipScore", "Numeric").number("text_size", 18);
    // Over any board: a dark edge, which nobody sees on the game's own surfaces.
    const Color edge = ink::DARK.with_alpha(0.7f);
    theme.type("HudTurnLabel", "TitleM").color("outline", edge).number("outline_size", 4);
    theme.type("HudTurnHelper", "BodyM").number("text_size", 16).color("outline", edge).number("outline_size", 3);
    theme.type("HistoryEntryDetail", "BodyS").number("text_size", 14);
    // What explains or adds steps back a little.
    for (const char* quiet : {"BodyS", "Caption"})
        theme.type(quiet).color("text", ink::WHITE.with_alpha(0.78f));
    theme.type("Tooltip", "Label").color("text", ink::WHITE).number("text_size", 15);
}
