/*
 * Builds the game's theme once and answers lookups of named colours and numbers from it. The
 * tokens go into the theme first, followed by texts, surfaces, buttons and fields. The functions
 * at the end make style boxes and build on one another: lit() and focus_ring() start from
 * bordered(), which starts from a flat box.
 */
#include "game/widgets/theme/game_theme.h"
#include "engine/ui/draw/canvas.h"
#include "game/widgets/theme/ingredients.h"
#include "game/widgets/theme/tokens.h"

static void _add_tokens(Theme& theme)
{
    auto& tokens = theme.type("Tokens");
    tokens.color("accent_primary", ink::GOLD)
        .color("accent_primary_dark", ink::AMBER)
        .color("accent_success", Color::hex("#4ADE92"))
        .color("accent_info", Color::hex("#5CC8FF"))
        .color("accent_warning", Color::hex("#FFB14A"))
        .color("accent_danger", Color::hex("#FF8593"))
        .color("neutral_muted", Color::hex("#A3ADD6"))
        .color("text_primary", ink::WHITE)
        .color("text_secondary", ink::WHITE.with_alpha(0.78f))
        .color("text_muted", ink::WHITE.with_alpha(0.55f))
        .color("text_on_accent", ink::DARK)
        .color("scrim", {0, 0, 0, 0.6f});
    for (int level = 0; level < 4; level++)
        tokens.color(fmt::format("surface_{}", level), ink::SURFACES[level]);
    // The names count steps of 4 units, so space_3 is 12 and space_8 is 32. There is no space_7,
    // and asking for it gives 0.
    for (int step : {1, 2, 3, 4, 5, 6, 8})
        tokens.number(fmt::format("space_{}", step), float(4 * step));
    tokens.number("radius_s", 8).number("radius_m", 14).number("radius_l", 20).number("radius_pill", 999);
    const std::tuple<float, float, float> elevations[] = {{6, 2, 0.2f}, {16, 6, 0.28f}, {28, 12, 0.36f}};
    // The levels count from 1: the first row becomes elev_1_size 6, elev_1_offset_y 2 and
    // elev_1_shadow, black at 0.2 opacity.
    for (int level = 1; const auto& [size, offset, opacity] : elevations) {
        const std::string name = fmt::format("elev_{}_", level++);
        tokens.number(name + "size", size).number(name + "offset_y", offset).color(name + "shadow", {0, 0, 0, opacity});
    }
}

std::shared_ptr<const Theme> game_theme()
{
    // Runs at the first call only. Nothing called in here may use Tokens, because that would enter
    // game_theme() again while this static is still being initialised.
    static const auto theme = [] {
        auto made = std::make_shared<Theme>();
        _add_tokens(*made);
        add_texts(*made);
        add_surfaces(*made);
        add_buttons(*made);
        add_fields(*made);
        return made;
    }();
    return theme;
}

Color Tokens::color(std::string_view name)
{
    const Color* found = game_theme()->find<Color>("Tokens", name);
    // An unknown name shows up as bright magenta instead of stopping the game.
    return found ? *found : Color{1, 0, 1, 1};
}

float Tokens::number(std::string_view name)
{
    const float* found = game_theme()->find<float>("Tokens", name);
    return found ? *found : 0;
}

// ---------------------------------------------------------------------------------------------------------------------

StyleBox lit(Color fill, float radius)
{
    StyleBox box = bordered(fill, ink::MOONLIGHT.with_alpha(0.22f), radius, 1);
    box.has_gradient = true;
    box.fill_below = fill.darkened(0.12f);
    return box;
}

StyleBox bordered(Color fill, Color line, float radius, float width)
{
    StyleBox box = StyleBox::flat(fill, radius);
    box.border = Sides::all(width);
    box.border_color = line;
    return box;
}

StyleBox padded(StyleBox box, const Sides& margin)
{
    box.margin = margin;
    return box;
}

StyleBox focus_ring(float radius)
{
    // The ring is 3 wide and grows by 3 on each side, so its radius grows as well: a widget with
    // radius 14 gets a ring with 17, and the corners stay parallel.
    StyleBox box = bordered(ink::NONE, ink::WHITE.with_alpha(0.9f), radius + 3, 3);
    box.expand = Sides::all(3);
    return box;
}

StyleBox stacked(std::vector<StyleBox> boxes)
{
    // The last box is copied before the list moves into the painter, and lends the stack its
    // margin and other properties. The list must not be empty.
    StyleBox box = boxes.back();
    box.paint = [boxes = std::move(boxes)](Canvas& canvas, const Rect& rect) {
        // Paints in the order given, so later boxes cover earlier ones.
        for (const StyleBox& one : boxes)
            canvas.box(one, rect);
    };
    return box;
}
