#pragma once
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/match_intents.h"
#include <functional>

/// A move that can still be undone: the state before it, and the signals to emit once it is final.
struct JournalEntry {
    int serial = 0; ///< identifies the move within its turn
    PawnList pawns;
    DicePool pool;
    Ids locked; ///< pawns that may not move again this turn
    MoveRecord move;
    std::vector<std::function<void(const GameEvents&)>> effects;

    /// Returns the record for undoing this move. `now` are the pawns as they are before the undo.
    UndoRecord undo_from(const PawnList& now) const;
    /// Emits the signals that were held back.
    void announce(const GameEvents& events) const;
};

/// The moves of a turn that the player has not confirmed yet, oldest first.
class TurnJournal {
public:
    /// Adds a move with the pawns, dice and locked pawns from before it.
    JournalEntry& begin_move(const PawnList& pawns, const DicePool& pool, const Ids& locked, const MoveRecord& move);
    /// Holds back a signal until the last move is final.
    template <class... Arguments>
    void defer_signal(Signal<Arguments...> GameEvents::* signal, const std::type_identity_t<Arguments>&... arguments)
    {
        _entries.back().effects.push_back([=](const GameEvents& events) { (events.*signal).emit(arguments...); });
    }

    bool is_empty() const { return _entries.empty(); }
    int size() const { return int(_entries.size()); }
    const JournalEntry& operator[](int index) const { return _entries[std::size_t(index)]; }
    const JournalEntry& last() const { return _entries.back(); }
    JournalEntry pop_first();
    /// Removes the moves from `index` on, without emitting their signals.
    void cut(int index) { _entries.resize(std::size_t(index)); }
    /// Emits all signals that were held back, move by move.
    void announce_all(const GameEvents& events) const;

    /// Returns the moves to send to the server. They contain only the chosen die: the server determines which other
    /// dice are spent with it.
    std::vector<MoveIntent> to_intent_moves() const;

    /// Returns the pawns that differ between two positions.
    static std::vector<PawnChange> diff_pawns(const PawnList& now, const PawnList& then);

private:
    std::vector<JournalEntry> _entries;
    int _next_serial = 0;
};
