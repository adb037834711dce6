/*
 * Rolls one or two dice, using up the forced values once and drawing at random otherwise.
 */
#include "game/ludo/match/dice_system.h"

DieValues DiceSystem::roll(int count)
{
    // A lone forced value cannot fill two dice, so a roll of two leaves it waiting for a roll of
    // one.
    const bool is_forced = count >= 2 ? has_forced_pair() : _forced_pair[0] != NOT_FORCED;
    const auto forced = _forced_pair;
    if (is_forced)
        clear_forced_pair();
    DieValues values;
    for (int i = 0; i < std::clamp(count, 1, 2); i++)
        values.add(is_forced ? forced[std::size_t(i)] : _random.between(1, 6));
    return values;
}
