/*
 * Fills the palette from a record one list at a time and answers name queries from it. The record
 * is loaded on the first call of shared(), and later calls return the same object.
 */
#include "game/ludo/rules/player_palette.h"
#include "engine/base/text.h"
#include "engine/base/translation.h"
#include "engine/files/record.h"

const PlayerPalette& PlayerPalette::shared()
{
    static const auto palette = load_record<PlayerPalette>("resources/rules/PlayerPalette");
    return palette;
}

template <class Item>
static void _read_seats(Record& from, const char* name, std::array<Item, BoardConfig::PLAYER_COUNT>& seats)
{
    std::vector<Item> named(seats.begin(), seats.end());
    from.field(name, named);
    // Only a list with one entry per seat is copied. Any other length is reported as a fault and
    // leaves the seats' current values untouched, so a list is not half replaced.
    if (named.size() == seats.size())
        std::ranges::copy(named, seats.begin());
    else
        from.fault(fmt::format("« {} » doit nommer {} camps", name, seats.size()));
}

void PlayerPalette::read(Record& from)
{
    _read_seats(from, "player_names", player_names);
    _read_seats(from, "main_colors", main_colors);
    _read_seats(from, "dark_colors", dark_colors);
    _read_seats(from, "light_colors", light_colors);
}

std::string PlayerPalette::player_name(int seat) const
{
    return BoardConfig::is_seat(seat) ? tr(player_names[seat]) : std::string();
}

std::string PlayerPalette::initials(int seat) const
{
    // Taken from the translated name, so the initials can change with the language.
    return upper(text_part(player_name(seat), 0, 2));
}
