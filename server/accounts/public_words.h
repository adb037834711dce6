#pragma once
#include <string_view>

/// What players may call what others find, and what they may say of it: everybody reads it, children too.
namespace public_words {

/// Letters, digits and blanks alone.
bool is_plain(std::string_view text);
/// It insults somebody, or leads out of the game.
bool is_forbidden(std::string_view text);
/// It could be taken for those who run the game.
bool is_reserved(std::string_view name);

}
