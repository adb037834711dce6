#pragma once
#include "game/ludo/rules/dice_pool.h"
#include <vector>

/// The dice of a turn as the player has seen them. New dice are shown once their roll has come to rest, and played dice
/// stay until the turn is over.
class DicePoolLedger {
public:
    struct Entry {
        int id = -1;
        int value = 0;
        bool used = false; ///< played, or lost
        bool fresh = false; ///< shown for the first time
    };

    void reset();
    /// Sets the dice that are left to play.
    void note_pool(const DicePool& pool);
    /// Returns the dice to show. With `presenting`, a roll may still be under way, so new dice are left out.
    std::vector<Entry> renderable(bool presenting);

    /// True if some dice have not been shown yet.
    bool has_hidden() const { return _revealed.size() < _seen.size(); }
    bool is_in_pool(int id) const { return _current.contains(id); }
    /// Returns -1 for a die that was never seen.
    int value_of(int id) const;
    bool is_empty() const { return _seen.empty(); }

private:
    DicePool _seen; ///< in the order in which they were rolled
    Ids _revealed;
    Ids _current;
};
