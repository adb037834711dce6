#pragma once
#include "engine/ui/widgets/drop_down.h"
#include "game/ludo/rules/player_palette.h"

/// One item for each seat, by its number.
inline void add_seat_items(DropDown& choice)
{
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++)
        choice.add_item(PlayerPalette::shared().player_name(seat), seat);
    choice.choose_id(0);
}
