#pragma once
#include <string>

/// Finds links to the game in texts that players type or paste, and reads their parts. The case of letters is ignored.
namespace link_reader {

/// Returns the text before the first of these characters, or the whole text if it contains none of them.
std::string_view up_to(std::string_view text, const char* characters);
/// Returns the first link that starts with the web host and `page`, such as "https://example.com/join", or with the
/// game's own scheme and `app_host`, such as "tamoludo://club". It ends at the next space or line break. Returns "" if
/// there is none.
std::string_view find(std::string_view text, std::string_view page, std::string_view app_host);
/// Returns the value of a parameter, such as "2" for "c" in "…?a=1&c=2#place", or "".
std::string parameter(std::string_view link, std::string_view name);
/// Returns the part of the path after `place`, such as "LION" for "club" in "tamoludo://club/LION?r=ABC23", or "".
std::string segment_after(std::string_view link, std::string_view place);

}
