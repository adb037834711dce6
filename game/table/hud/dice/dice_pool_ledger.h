#pragma once
#include "game/ludo/rules/dice_pool.h"
#include <vector>

/// The dice of a turn as the player has come to know them. Those of a roll are shown once it has come to rest; what has
/// been played stays until the turn is over.
class DicePoolLedger {
public:
    struct Entry {
        int id = -1;
        int value = 0;
        bool used = false; ///< played, or lost
        bool fresh = false; ///< shown for the first time
    };

    void reset();
    /// The dice that are left to play.
    void note_pool(const DicePool& pool);
    /// `presenting`: a roll may still be under way, so nothing new is shown.
    std::vector<Entry> renderable(bool presenting);

    /// Some of them have not been shown yet.
    bool has_hidden() const { return _revealed.size() < _seen.size(); }
    bool is_in_pool(int id) const { return _current.contains(id); }
    /// -1 for a die that was never seen.
    int value_of(int id) const;
    bool is_empty() const { return _seen.empty(); }

private:
    DicePool _seen; ///< in the order in which they came
    Ids _revealed;
    Ids _current;
};
