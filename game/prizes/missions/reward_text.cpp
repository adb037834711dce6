/*
 * Joins the positive amounts and then the item into one line, in a fixed order. Amounts of zero or
 * less are left out, so a sum without rewards gives an empty text.
 */
#include "game/prizes/missions/reward_text.h"
#include "engine/base/translation.h"
#include "game/shared/goods/full_name.h"

std::string RewardSum::text() const
{
    std::vector<std::string> parts;
    const auto add = [&](int amount, const char* one, const char* several) {
        if (amount > 0)
            parts.push_back(amount == 1 ? tr(one) : tr(several, amount));
    };
    add(coins, "+1 pièce", "+%d pièces");
    add(gems, "+1 gemme", "+%d gemmes");
    add(fragments, "+1 éclat", "+%d éclats");
    add(xp, "+1 XP", "+%d XP");
    // An id that `find_good` doesn't find is shown as it is.
    if (const Good* good = find_good(item))
        parts.push_back(full_name(*good));
    else if (!item.empty())
        parts.push_back(item);
    return fmt::format("{}", fmt::join(parts, " · "));
}
