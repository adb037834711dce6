#pragma once
#include <optional>
#include <string_view>

/// Reads a text that consists of one number, such as "-0.25". Phones' standard libraries lack std::from_chars for this.
std::optional<double> decimal_number(std::string_view text);
