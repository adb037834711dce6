/*
 * Makes names and timestamps for saved files from a player's text and the tree's clock.
 */
#include "game/ludo/match/file_names.h"
#include "engine/scene/tree.h"

std::string sanitize_filename(std::string_view name)
{
    constexpr std::size_t MOST_LETTERS = 200; // file systems allow some more
    const auto is_plain = [](char c) {
        return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_' || c == '-';
    };
    std::string plain;
    bool was_plain = true;
    for (const char c : name.substr(0, MOST_LETTERS)) {
        // Only the first character of a run adds "_". Accented letters take several bytes in
        // UTF-8, which form one run, so "Été 2" becomes "_t_2".
        if (is_plain(c) || was_plain)
            plain += is_plain(c) ? c : '_';
        was_plain = is_plain(c);
    }
    return plain;
}

std::string timestamp_now()
{
    const LocalTime now = Tree::current().clock().local();
    return fmt::format(
        "{:04}-{:02}-{:02}T{:02}:{:02}:{:02}", now.year, now.month, now.day, now.hour, now.minute, now.second);
}
