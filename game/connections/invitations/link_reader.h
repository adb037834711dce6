#pragma once
#include <string>

/// Finds links to the game in texts that players type or paste, and reads their parts. The case of letters is ignored.
namespace link_reader {

/// Returns the text before the first of these characters, or all of it.
std::string_view up_to(std::string_view text, const char* signs);
/// Returns the first link that starts like "https://example.com/join" or "tamoludo://club", up to the next blank. Empty
/// if there is none.
std::string_view find(std::string_view text, std::string_view page, std::string_view app_host);
/// Returns the value of a parameter, such as "2" for "c" in "…?a=1&c=2#place", or "".
std::string parameter(std::string_view link, std::string_view name);
/// Returns the part after `place`, such as "LION" for "club" in "tamoludo://club/LION?r=ABC23", or "".
std::string segment_after(std::string_view link, std::string_view place);

}
