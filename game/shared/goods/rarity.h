#pragma once
#include <string>
#include <string_view>

/// The rarity of a good or a reward, stored as an int from 0 to 5. Other numbers are treated as the nearest of these.
class Rarity {
public:
    enum Value : int { COMMON, RARE, SUPER_RARE, EPIC, LEGENDARY, MYTHIC };
    /// A reward of at least this rarity fills the screen.
    static constexpr int SPOTLIGHT_MIN = EPIC;

    static bool is_valid(int rarity) { return rarity >= COMMON && rarity <= MYTHIC; }
    static int clamp_value(int rarity);
    /// Returns the name of the rarity's colour in the theme.
    static std::string_view color_token(int rarity);
    static std::string display_name(int rarity);
    /// Returns the width of the frame around an item, in pixels.
    static int border_width(int rarity);
    static bool triggers_spotlight(int rarity) { return rarity >= SPOTLIGHT_MIN; }
    /// Returns "COMMON" to "MYTHIC".
    static std::string_view key(int rarity);
    /// Ignores upper and lower case. Returns COMMON for an unknown key.
    static int from_key(std::string_view key);
};
