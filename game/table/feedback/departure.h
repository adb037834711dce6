#pragma once
#include "engine/base/translation.h"
#include "game/ludo/rules/player_palette.h"

/// Says who has left the match, and why.
inline std::string departure_text(int seat, std::string_view reason)
{
    return tr(reason == "timeout_ejected" ? "%s a été éjecté pour inactivité" : "%s a quitté la partie",
        PlayerPalette::shared().player_name(seat));
}
