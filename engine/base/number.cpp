/*
 * Reads a number through a stream with the classic locale, so the decimal separator is a point
 * everywhere; spaces are rejected.
 */
#include "engine/base/number.h"
#include <locale>
#include <sstream>
#include <string>

std::optional<double> decimal_number(std::string_view text)
{
    std::istringstream stream{std::string(text)};
    stream.imbue(std::locale::classic());
    double number = 0;
    stream >> std::noskipws >> number;
    return stream && stream.peek() == std::istringstream::traits_type::eof() ? std::optional(number) : std::nullopt;
}
