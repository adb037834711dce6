#pragma once
#include <string>
#include <string_view>

/// How rare something is: everywhere a whole number from 0 to 5. Of any other number, the nearest of these is told.
class Rarity {
public:
    enum Value : int { COMMON, RARE, SUPER_RARE, EPIC, LEGENDARY, MYTHIC };
    /// From here on a reward fills the screen.
    static constexpr int SPOTLIGHT_MIN = EPIC;

    static bool is_valid(int rarity) { return rarity >= COMMON && rarity <= MYTHIC; }
    static int clamp_value(int rarity);
    /// Its colour's name among the theme's tokens.
    static std::string_view color_token(int rarity);
    static std::string display_name(int rarity);
    /// Of a frame around it, in pixels.
    static int border_width(int rarity);
    static bool triggers_spotlight(int rarity) { return rarity >= SPOTLIGHT_MIN; }
    /// "COMMON" to "MYTHIC".
    static std::string_view key(int rarity);
    /// In any case of letters; COMMON when there is no such key.
    static int from_key(std::string_view key);
};
