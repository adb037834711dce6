#pragma once
#include <algorithm>
#include <array>
#include <cstdint>
#include <string_view>

/// The items of the arsenal. Files and messages contain their names. A device has the id of the item that placed it.
enum class ItemId : std::int8_t {
    NONE, ///< an empty slot
    MINE, ///< hidden: captures an opponent who lands on it
    TURBO, ///< multiplies the dice of the turn
    REVERSER, ///< makes a pawn of one's own move backwards until the end of the turn
    SHIELD, ///< protects a pawn from one mine, spring, ice or freeze
    RESSORT, ///< a spring: pushes opponents back
    TREMPLIN, ///< a springboard: pushes anybody forward
    PORTAILS, ///< a pair of portals
    GLACE, ///< ice: freezes opponents who land on it
    GEL, ///< freezes an opponent nearby
    UNKNOWN, ///< an item of another version of the game, which can't be used
};

inline constexpr std::array<std::string_view, 10> ITEM_NAMES{
    "", "mine", "turbo", "reverser", "shield", "ressort", "tremplin", "portails", "glace", "gel"};

/// Returns an empty text for NONE and "?" for an unknown item.
constexpr std::string_view name_of(ItemId item)
{
    return std::size_t(item) < ITEM_NAMES.size() ? ITEM_NAMES[std::size_t(item)] : "?";
}
constexpr ItemId item_named(std::string_view name)
{
    return ItemId(std::ranges::find(ITEM_NAMES, name) - ITEM_NAMES.begin());
}
