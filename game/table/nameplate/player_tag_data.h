#pragma once
#include "engine/base/json.h"

/// The items on a player's name plate. "" means none.
struct PlateItems {
    std::string frame_id, badge_id, title_id, effect_id, signature_id;
    bool operator==(const PlateItems&) const = default;
};
/// Reads the format of the back end, whose keys are the numbers of the categories: {"0": "id_frame_noyer"}.
PlateItems plate_items(const Json& by_category);

/// The items that players wear. Implemented by the economy module; without it, plates are plain.
class PlateLooks {
public:
    /// The items of a seat in the current match.
    virtual PlateItems get_equipped_for_seat(int seat) const = 0;
    /// The items of the player on this device, also outside a match.
    virtual PlateItems my_items() const = 0;

protected:
    ~PlateLooks() = default;
};

/// What a name plate shows about a player.
struct PlayerTagData {
    std::string name;
    bool has_own_name = false; ///< chosen by the player, and not the name of the seat's colour
    bool is_computer = false;
    int seat = -1;
    std::string user_id, country, club_tag;
    PlateItems items;

    /// The player of a seat in the current match. Online players have their own names, computers are called so, and
    /// everybody else is named after their colour, even if the computer has taken over.
    static PlayerTagData for_seat(int seat);
    /// The player on this device as others see them. The caller fills in the name.
    static PlayerTagData preview();
};
