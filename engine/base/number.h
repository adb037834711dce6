#pragma once
#include <optional>
#include <string_view>

/// The number that the whole text is, as in "-0.25". The standard libraries of phones have no std::from_chars for it.
std::optional<double> decimal_number(std::string_view text);
