#pragma once
#include <string>
#include <string_view>

/// What players write, as text and nothing else: without control characters and signs that turn the direction of
/// writing. Lines break in one way only.
std::string plain_text(std::string_view written);
/// One to `most` emoji, and no letter.
bool is_emoji_only(std::string_view text, int most = 3);
