/*
 * Checks club tags by counting ASCII capitals and digits.
 */
#include "game/shared/identity/club_rules.h"
#include <algorithm>

bool ClubRules::is_valid_tag(std::string_view tag)
{
    const auto is_letter = [](char sign) { return sign >= 'A' && sign <= 'Z'; };
    const auto is_digit = [](char sign) { return sign >= '0' && sign <= '9'; };
    const auto letters = std::ranges::count_if(tag, is_letter), digits = std::ranges::count_if(tag, is_digit);
    // The sum equals the size only if there is no other character. "AB1" passes, "A12" has too few
    // letters.
    return tag.size() >= TAG_MIN && tag.size() <= TAG_MAX && letters >= 2 && letters + digits == std::ssize(tag);
}
