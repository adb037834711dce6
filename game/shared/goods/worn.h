#pragma once
#include <string>
#include <string_view>

/// The place in which a player wears that, one thing in each: "skin", "yard", "die", "emote_0" for what pawns do when
/// they capture, "identity_3" for a plate's light; the numbers are those of the categories. "" for what nobody wears,
/// as stickers.
std::string worn_place(std::string_view id);
bool is_worn_place(std::string_view place);
