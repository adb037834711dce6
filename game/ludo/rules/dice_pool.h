#pragma once
#include "game/ludo/rules/few.h"

/// A die that its seat may still play.
struct Die {
    int id = -1; ///< never used twice in a match
    int value = 0; ///< 1 to 6, or a multiple of that if an item has boosted the die
    bool boosted = false;

    bool operator==(const Die&) const = default;
};

/// The dice that a seat may still play this turn, in the order in which they were rolled.
struct DicePool : Few<Die, 16> {
    using Few::Few;

    const Die* find(int id) const
    {
        const Die* found = std::find_if(begin(), end(), [id](const Die& die) { return die.id == id; });
        return found == end() ? nullptr : found;
    }
    bool remove_id(int id)
    {
        const Die* die = find(id);
        if (die)
            remove_at(int(die - begin()));
        return die != nullptr;
    }
    /// Removes the first die with that value. Returns false if there is none.
    bool remove_value(int value)
    {
        const Die* die = std::find_if(begin(), end(), [value](const Die& die) { return die.value == value; });
        return die != end() && remove_id(die->id);
    }
    DieValues values() const
    {
        DieValues values;
        for (const Die& die : *this)
            values.add(die.value);
        return values;
    }
};
