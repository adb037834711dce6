#pragma once
#include <string>
#include <string_view>

/// Bytes as letters, digits and two signs. In addresses and tokens these are "-" and "_", with nothing at the end.
enum class Base64 { PLAIN, IN_ADDRESSES };

std::string to_base64(std::string_view bytes, Base64 form = Base64::PLAIN);
/// "" when it is no such text.
std::string from_base64(std::string_view text, Base64 form = Base64::PLAIN);
