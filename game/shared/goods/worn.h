#pragma once
#include <string>
#include <string_view>

/// Returns the slot in which players wear a good: "skin", "yard", "die", "emote_0" (when pawns capture), "identity_3"
/// (the light of the name plate). The numbers are those of the categories. Each slot holds one good. Returns "" for
/// goods that nobody wears, such as stickers.
std::string worn_place(std::string_view id);
bool is_worn_place(std::string_view place);
