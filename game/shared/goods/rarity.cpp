/*
 * Turns a rarity number into its key, translated name, theme colour and border width through one
 * table, and a key back into its number. Lookups by number clamp first, so 9 gets the MYTHIC row
 * and -1 the COMMON row instead of an index outside the table.
 */
#include "game/shared/goods/rarity.h"
#include "engine/base/translation.h"

namespace {

struct RarityRow {
    std::string_view key, display_name, color_token;
    int border_width;
};

}

// The position of a row is its rarity, both for `_row` and for `from_key`, so the rows must keep
// the order of `Rarity::Value`.
static constexpr std::array<RarityRow, 6> ROWS{{
    {"COMMON", "Commun", "rarity_common", 1},
    {"RARE", "Rare", "rarity_rare", 2},
    {"SUPER_RARE", "Super Rare", "rarity_super_rare", 2},
    {"EPIC", "Épique", "rarity_epic", 3},
    {"LEGENDARY", "Légendaire", "rarity_legendary", 3},
    {"MYTHIC", "Mythique", "rarity_mythic", 3},
}};

static const RarityRow& _row(int rarity)
{
    return ROWS[std::size_t(Rarity::clamp_value(rarity))];
}

int Rarity::clamp_value(int rarity)
{
    return std::clamp(rarity, int(COMMON), int(MYTHIC));
}

std::string_view Rarity::color_token(int rarity)
{
    return _row(rarity).color_token;
}

std::string Rarity::display_name(int rarity)
{
    return tr(_row(rarity).display_name);
}

int Rarity::border_width(int rarity)
{
    return _row(rarity).border_width;
}

std::string_view Rarity::key(int rarity)
{
    return _row(rarity).key;
}

int Rarity::from_key(std::string_view key)
{
    // Only `b`, the caller's character, is raised to a capital, so the keys in `ROWS` must be
    // written in capitals themselves.
    const auto is_same = [](char a, char b) { return a == (b >= 'a' && b <= 'z' ? char(b - 'a' + 'A') : b); };
    for (std::size_t i = 0; i < ROWS.size(); i++)
        if (std::ranges::equal(ROWS[i].key, key, is_same))
            return int(i);
    return COMMON;
}
