/*
 * Builds the theme of the game once and hands the same object to every caller. The named tokens
 * come first, then texts, surfaces, buttons, fields and chat, each added by a function that writes
 * into the same Theme. Callers get it as const, so nobody changes it after it is built.
 */
#include "game/interface/theme/game_theme.h"
#include "game/interface/theme/ingredients.h"

static void _add_tokens(Theme& theme)
{
    // This reference is used down to the end of the function, and no other type is added to the
    // theme in the meantime.
    auto& tokens = theme.type("Tokens");
    tokens.color("accent_primary", ink::GOLD)
        .color("accent_primary_dark", ink::AMBER)
        .color("accent_success", Color::hex("#4ADE92"))
        .color("accent_info", Color::hex("#5CC8FF"))
        .color("accent_warning", Color::hex("#FFB14A"))
        .color("accent_danger", Color::hex("#FF8593"))
        .color("neutral_muted", Color::hex("#A3ADD6"))
        .color("text_primary", ink::WHITE)
        .color("text_secondary", ink::WHITE.with_alpha(0.92f))
        .color("text_muted", ink::WHITE.with_alpha(0.55f))
        .color("text_on_accent", ink::DARK)
        .color("scrim", {0, 0, 0, 0.6f});
    // From the most common to the rarest.
    tokens.color("rarity_common", Color::hex("#F3E2C2"))
        .color("rarity_rare", Color::hex("#62C4FF"))
        .color("rarity_super_rare", Color::hex("#3FE3C2"))
        .color("rarity_epic", Color::hex("#CFA2FF"))
        .color("rarity_legendary", Color::hex("#FFB03B"))
        .color("rarity_mythic", Color::hex("#FF86BE"));
    for (int level = 0; level < 4; level++)
        tokens.color(fmt::format("surface_{}", level), ink::SURFACES[level]);
    // Each step is worth 4, so "space_1" is 4 and "space_8" is 32. There is no "space_7".
    for (int step : {1, 2, 3, 4, 5, 6, 8})
        tokens.number(fmt::format("space_{}", step), float(4 * step));
    tokens.number("radius_s", 8).number("radius_m", 14).number("radius_l", 20).number("radius_pill", 999);
    // Bars over a match. In portrait, the lower one contains the dice.
    tokens.number("bar_top_portrait", 60).number("bar_top_landscape", 56);
    tokens.number("bar_bottom_portrait", 112).number("bar_bottom_landscape", 56);
    const std::tuple<float, float, float> elevations[] = {{6, 2, 0.2f}, {16, 6, 0.28f}, {28, 12, 0.36f}};
    // The level counts from 1 and is raised once per round, when the prefix is made. The first
    // round thus adds "elev_1_size" 6, "elev_1_offset_y" 2 and "elev_1_shadow", a black of opacity
    // 0.2.
    for (int level = 1; const auto& [size, offset, opacity] : elevations) {
        const std::string name = fmt::format("elev_{}_", level++);
        tokens.number(name + "size", size).number(name + "offset_y", offset).color(name + "shadow", {0, 0, 0, opacity});
    }
}

std::shared_ptr<const Theme> game_theme()
{
    // A local static is initialised on the first call only, even if several threads arrive
    // together.
    static const auto theme = [] {
        auto result = std::make_shared<Theme>();
        _add_tokens(*result);
        add_texts(*result);
        add_surfaces(*result);
        add_buttons(*result);
        add_fields(*result);
        add_chat(*result);
        return result;
    }();
    return theme;
}
