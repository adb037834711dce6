#pragma once
#include "engine/base/json.h"
#include <array>

/// What a player wears on his name plate, by its ids: one of each `CosmeticItemDefinition::Category`, "" for none.
using PlateItems = std::array<std::string, 5>;
/// As the back end tells them: {"0": "id_frame_noyer"}.
PlateItems plate_items(const Json& by_category);

/// Who wears what. Provided by whoever keeps it; without it plates are plain.
class PlateLooks {
public:
    /// In the current match.
    virtual PlateItems items_of(int seat) const = 0;
    /// Of the player of this device, in a match or not.
    virtual PlateItems my_items() const = 0;

protected:
    ~PlateLooks() = default;
};

/// What a plate tells of a player.
struct PlayerTagData {
    std::string name;
    bool has_own_name = false; ///< one that he has chosen, not that of his colour
    bool is_computer = false;
    int seat = -1;
    std::string user_id, country, club_tag;
    PlateItems items;

    /// Who plays that seat in the current match. Online he goes by his name, a computer by what it is, everybody else
    /// by his colour; so does whoever has left his seat to the computer.
    static PlayerTagData for_seat(int seat);
    /// The player of this device as others see him, but for his name.
    static PlayerTagData preview();
};
