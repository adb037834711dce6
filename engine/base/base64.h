#pragma once
#include <string>
#include <string_view>

/// Two alphabets of Base64. The one for URLs and tokens has "-" and "_" as its last two characters and no padding.
enum class Base64 { PLAIN, IN_ADDRESSES };

std::string to_base64(std::string_view bytes, Base64 form = Base64::PLAIN);
/// Returns "" if `text` isn't valid.
std::string from_base64(std::string_view text, Base64 form = Base64::PLAIN);
