#pragma once
#include "engine/ui/widgets/drop_down.h"
#include "game/ludo/rules/player_palette.h"

/// Adds an item for each seat, whose id is the seat's number.
inline void add_seat_items(DropDown& choice)
{
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++)
        choice.add_item(PlayerPalette::shared().player_name(seat), seat);
    choice.choose_id(0);
}
