/*
 * Looks up design values under "Tokens" in the game's theme; unknown names give a glaring magenta
 * or 0.
 */
#include "game/theme/tokens.h"
#include "game/theme/game_theme.h"

Color Tokens::color(std::string_view name)
{
    const Color* found = game_theme()->find<Color>("Tokens", name);
    return found ? *found : Color{1, 0, 1, 1};
}

float Tokens::number(std::string_view name)
{
    const float* found = game_theme()->find<float>("Tokens", name);
    return found ? *found : 0;
}
