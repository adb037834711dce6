#pragma once
#include "engine/base/geometry.h"
#include "game/ludo/rules/board_config.h"
#include <string>

class Record;

/// The names and colours of the seats. A seat that doesn't exist has an empty name and is grey.
class PlayerPalette {
public:
    /// The palette that all views use: the values below, unless records/PlayerPalette.cfg sets others.
    static const PlayerPalette& shared();

    std::array<std::string, BoardConfig::PLAYER_COUNT> player_names{"Bleu", "Vert", "Rouge", "Jaune"};
    std::array<Color, BoardConfig::PLAYER_COUNT> main_colors = _colors("#0087E7", "#00A606", "#E70400", "#E7C400");
    std::array<Color, BoardConfig::PLAYER_COUNT> dark_colors = _colors("#254F9E", "#256B2E", "#AF2E24", "#B9791A");
    std::array<Color, BoardConfig::PLAYER_COUNT> light_colors = _colors("#9CC0FF", "#8DE39A", "#FF8A80", "#FFDE9C");

    /// Returns the seat's name in the player's language.
    std::string player_name(int seat) const;
    /// The first two characters of the name, in upper case.
    std::string initials(int seat) const;
    Color main(int seat) const { return _of(main_colors, seat); }
    Color dark(int seat) const { return _of(dark_colors, seat); }
    Color light(int seat) const { return _of(light_colors, seat); }

    void read(Record& from);

private:
    template <class... Text> static std::array<Color, BoardConfig::PLAYER_COUNT> _colors(Text... hex)
    {
        return {Color::hex(hex)...};
    }
    static Color _of(const std::array<Color, BoardConfig::PLAYER_COUNT>& colors, int seat)
    {
        return BoardConfig::is_seat(seat) ? colors[seat] : Color{0.5f, 0.5f, 0.5f};
    }
};
