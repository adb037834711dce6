/*
 * Looks up named colours and numbers in the game's theme; an unknown name is logged and yields a
 * fallback.
 */
#include "game/interface/theme/tokens.h"
#include "engine/base/log.h"
#include "game/interface/theme/game_theme.h"

template <class T> static T _find(std::string_view name, T unknown)
{
    if (const T* found = game_theme()->find<T>("Tokens", name))
        return *found;
    log_error_once("Tokens: nom inconnu '{}'", name);
    return unknown;
}

Color Tokens::color(std::string_view name)
{
    // Opaque magenta, easy to spot on screen.
    return _find(name, Color{1, 0, 1, 1});
}

float Tokens::number(std::string_view name)
{
    return _find(name, 0.f);
}
