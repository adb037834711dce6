#pragma once
#include <string_view>

/// Rules for names and texts that everybody can read, including children.
namespace public_words {

/// True if the text contains only letters, digits and spaces.
bool is_plain(std::string_view text);
/// True if the text contains an insult or a web address.
bool is_forbidden(std::string_view text);
/// True if the name could be taken for that of the game's staff.
bool is_reserved(std::string_view name);

}
