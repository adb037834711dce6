/*
 * Splits the text of the configuration into names and values, which the `field` methods then
 * convert into the caller's variables. A variable keeps its default if its name is missing or its
 * number is not accepted. Each `field` call also makes its name known, so `mistakes` can only tell
 * unknown names from known ones after the last of these calls.
 */
#include "server/base/limits_file.h"
#include "engine/base/json.h"
#include "engine/base/text.h"

LimitsFile::LimitsFile(const std::string& text)
{
    int number = 0;
    for (const std::string& whole_line : split(text, "\n")) {
        // Skipped lines count too, so that the number matches the line in the file.
        number++;
        const std::string line = trimmed(whole_line);
        const auto equals = line.find('=');
        if (line.empty() || line.starts_with('#') || line.starts_with(';') || line.starts_with('['))
            continue;
        if (equals == line.npos || equals == 0)
            _mistakes.push_back(fmt::format("line {} is ignored, as it is not \"name = value\"", number));
        else
            _written[trimmed(line.substr(0, equals))] = trimmed(line.substr(equals + 1));
    }
}

const std::string* LimitsFile::_find(const char* name)
{
    _known.emplace_back(name);
    const auto found = _written.find(name);
    return found == _written.end() ? nullptr : &found->second;
}

void LimitsFile::field(const char* name, std::string& value)
{
    if (const std::string* written = _find(name)) {
        const auto quoted = parse_json(*written);
        // Quotes can protect spaces at the ends of a text. An unquoted 123 parses as a number, so
        // it is taken as written.
        value = quoted && quoted->is_string() ? quoted->get<std::string>() : *written;
    }
}

/// Many people write "50.000" for fifty thousand, but it parses as fifty.
static bool _has_thousands(const std::string& number)
{
    constexpr std::size_t DIGITS = 3;
    const auto dot = number.rfind('.');
    // "50.000" has three digits after the dot and is rejected; "0.125" passes because of its
    // leading zero, "2.50" because of its two digits.
    return dot != number.npos && !number.starts_with('0') && number.size() - dot - 1 == DIGITS;
}

void LimitsFile::field(const char* name, double& value, double least)
{
    const std::string* written = _find(name);
    if (!written)
        return;
    const auto number = parse_json(*written);
    if (number && number->is_number() && number->get<double>() >= least && !_has_thousands(*written))
        value = number->get<double>();
    else
        _mistakes.push_back(fmt::format("{} is {}, which is ignored; write only a number of at least {}, such as {}",
            name, *written, least, value));
}

void LimitsFile::field(const char* name, int& value, int least)
{
    double wide = value;
    field(name, wide, least);
    // Converting a double beyond the range of int is undefined, so 3000000000 becomes 2147483647.
    // Fractions are cut off: 2.7 becomes 2.
    value = int(std::min<double>(wide, std::numeric_limits<int>::max()));
}

std::vector<std::string> LimitsFile::mistakes() const
{
    std::vector<std::string> mistakes = _mistakes;
    for (const auto& [name, value] : _written)
        if (std::ranges::find(_known, name) == _known.end())
            mistakes.push_back(
                fmt::format("{} is unknown and ignored; known names are {}", name, fmt::join(_known, ", ")));
    return mistakes;
}
