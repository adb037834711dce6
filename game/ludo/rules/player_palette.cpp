#include "game/ludo/rules/player_palette.h"
#include "engine/base/text.h"
#include "engine/base/translation.h"

const PlayerPalette& PlayerPalette::shared()
{
    static const PlayerPalette palette;
    return palette;
}

std::string PlayerPalette::player_name(int seat) const
{
    return BoardConfig::is_seat(seat) ? tr(player_names[seat]) : std::string();
}

std::string PlayerPalette::initials(int seat) const
{
    return upper(text_part(player_name(seat), 0, 2));
}
