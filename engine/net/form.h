#pragma once
#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

// Named values as they are written in URLs and web forms: "code=4%2F0A&state=x".

std::string encode_form(const std::vector<std::pair<std::string, std::string>>& fields);
/// If a name occurs more than once, the last value counts. A "+" remains a "+", also in forms sent by browsers, which
/// write spaces that way.
std::map<std::string, std::string> decode_form(std::string_view text);
