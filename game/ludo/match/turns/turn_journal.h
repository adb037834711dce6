#pragma once
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/match_intents.h"
#include <functional>

/// A move that can still be taken back: how things stood before it, and what will be announced once it is final.
struct JournalEntry {
    int serial = 0; ///< names the move within its turn
    PawnList pawns;
    DicePool pool;
    Ids locked;
    MoveRecord move;
    std::vector<std::function<void(const GameEvents&)>> effects;

    /// The move undone, where `pawns` are as they stand now.
    UndoRecord undo_from(const PawnList& now) const;
    /// Makes the held announcements.
    void announce(const GameEvents& events) const;
};

/// The moves of a turn that its player has yet to confirm, oldest first.
class TurnJournal {
public:
    /// Notes a move with the pawns, dice and locks from before it.
    JournalEntry& begin_move(const PawnList& pawns, const DicePool& pool, const Ids& locked, const MoveRecord& move);
    /// Holds an announcement until the last move is final.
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
    /// Forgets the moves from `index` on, and what they would have announced.
    void cut(int index) { _entries.resize(std::size_t(index)); }
    /// Makes every held announcement, move by move.
    void announce_all(const GameEvents& events) const;

    /// For the server, which finds out by itself what a die takes with it.
    std::vector<MoveIntent> to_intent_moves() const;

    /// What differs between two boards.
    static std::vector<PawnChange> diff_pawns(const PawnList& now, const PawnList& then);

private:
    std::vector<JournalEntry> _entries;
    int _next_serial = 0;
};
