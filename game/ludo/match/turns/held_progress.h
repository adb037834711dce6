#pragma once
#include "game/ludo/match/turns/shown_pawn.h"
#include <functional>
#include <map>
#include <vector>

/// Holds back a listener's reactions to moves that may still be undone, so that undone moves are never counted.
///
/// The listener calls `stash_if_held` before it reacts to a shown pawn, and connects `release` to `move_confirmed`,
/// `drop` to `move_undone` (with the record's serial) and `clear` to `game_started`.
class HeldProgress {
public:
    /// Returns true if the reaction was stored for later, or false if the caller should react now.
    bool stash_if_held(const ShownPawn& pawn, std::function<void()> reaction)
    {
        if (pawn.held_serial < 0)
            return false;
        _held[pawn.held_serial].push_back(std::move(reaction));
        return true;
    }
    void release(int serial)
    {
        if (auto held = _held.extract(serial))
            for (const auto& reaction : held.mapped())
                reaction();
    }
    void drop(int serial) { _held.erase(serial); }
    void clear() { _held.clear(); }

    bool is_empty() const { return _held.empty(); }
    int held_moves() const { return int(_held.size()); }
    /// Returns the pawn for a reaction that runs later, when its move is final.
    static ShownPawn released_copy(const ShownPawn& pawn) { return ShownPawn(static_cast<const Pawn&>(pawn)); }

private:
    std::map<int, std::vector<std::function<void()>>> _held;
};
