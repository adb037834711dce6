#pragma once
#include "engine/ui/draw/style_box.h"
#include <memory>
#include <optional>
#include <string>

class Texture;

/// What a player wears on his plate; any of it may be missing.
struct PlateLook {
    std::optional<StyleBox> frame;
    std::shared_ptr<Texture> badge, signature;
    std::string title; ///< in French
    Color glow{0, 0, 0, 0};
};

/// What players wear. Provided by the room for looks; until then plates are plain.
class PlateLooks {
public:
    virtual PlateLook look_of(int seat) = 0;
    /// What the player of this device wears, in a match or not.
    virtual PlateLook my_look() { return {}; }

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
    PlateLook look;

    /// Who plays that seat in the current match. Online he goes by his name, a computer by what it is, everybody else
    /// by his colour; so does whoever has left his seat to the computer.
    static PlayerTagData for_seat(int seat);
    /// The player of this device as others see him, but for his name.
    static PlayerTagData preview();
};
