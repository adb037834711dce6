#pragma once
#include <string>
#include <string_view>

/// Removes control characters from a text that a player has written, also those that change the direction of writing.
/// All line breaks become "\n".
std::string plain_text(std::string_view written);
/// True for one to three emoji without any other characters.
bool is_emoji_only(std::string_view text);
