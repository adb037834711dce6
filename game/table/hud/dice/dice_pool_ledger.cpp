/*
 * Compares every die seen this turn with the latest pool to tell which are used. After a pool of
 * dice 1 and 2, a pool of only 2 leaves 1 in the list as used.
 */
#include "game/table/hud/dice/dice_pool_ledger.h"

void DicePoolLedger::reset()
{
    *this = {};
}

void DicePoolLedger::note_pool(const DicePool& pool)
{
    _current.clear();
    for (const Die& die : pool) {
        _current.add(die.id);
        // Replaced in place, so a die keeps its position when its value changes.
        if (Die* found = std::ranges::find(_seen, die.id, &Die::id); found != _seen.end())
            *found = die;
        else
            _seen.add(die);
    }
}

std::vector<DicePoolLedger::Entry> DicePoolLedger::renderable(bool presenting)
{
    std::vector<Entry> entries;
    for (const Die& die : _seen) {
        const bool is_fresh = !_revealed.contains(die.id);
        if (is_fresh && presenting)
            continue;
        // Asking is what reveals a die: it is fresh in one result only.
        if (is_fresh)
            _revealed.add(die.id);
        entries.push_back({die.id, die.value, !_current.contains(die.id), is_fresh});
    }
    return entries;
}

int DicePoolLedger::value_of(int id) const
{
    const Die* die = _seen.find(id);
    return die ? die->value : -1;
}
