#pragma once
#include <string>

/// Finds links to the game in whatever players type or paste, and takes them apart. The case of letters never counts.
namespace link_reader {

/// Up to `signs`, or to the end.
std::string_view up_to(std::string_view text, const char* signs);
/// The first link that begins like "https://example.com/join" or "tamoludo://club", up to the next blank; empty when
/// there is none.
std::string_view find(std::string_view text, std::string_view page, std::string_view app_host);
/// The value of "c" in "…?a=1&c=2#place".
std::string parameter(std::string_view link, std::string_view name);
/// What follows "club" in "tamoludo://club/LION?r=ABC23".
std::string segment_after(std::string_view link, std::string_view place);

}
