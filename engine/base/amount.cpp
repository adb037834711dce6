/*
 * Formats numbers for display, with separators that depend on the current locale.
 */
#include "engine/base/amount.h"
#include "engine/base/translation.h"

std::string amount_text(std::int64_t number)
{
    std::string text = std::to_string(number);
    const std::size_t first = number < 0 ? 1 : 0;
    // Working from the right keeps the places further left valid: 1234567 becomes 1234,567, then
    // 1,234,567.
    for (std::size_t place = text.size(); place > first + 3;)
        text.insert(place -= 3, locale() == "en" ? "," : "\u00a0");
    return text;
}

std::string decimal_text(double number, int decimals)
{
    const std::string text = fmt::format("{:.{}f}", number, decimals);
    return locale().starts_with("fr") ? replaced(text, ".", ",") : text;
}
