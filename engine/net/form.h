#pragma once
#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

// Named values as they stand in addresses and in the forms of web pages: "code=4%2F0A&state=x".

std::string encode_form(const std::vector<std::pair<std::string, std::string>>& fields);
/// Of several with one name, the last one counts.
std::map<std::string, std::string> decode_form(std::string_view text);
