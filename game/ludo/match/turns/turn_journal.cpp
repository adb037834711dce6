/*
 * Keeps the unconfirmed moves of a turn, each with the state before it and the signals it holds
 * back. A move is either announced, which emits its signals in the order they were deferred, or
 * undone through a record that says where each pawn returns to.
 */
#include "game/ludo/match/turns/turn_journal.h"

UndoRecord JournalEntry::undo_from(const PawnList& now) const
{
    UndoRecord record;
    // Copies just the MoveRecord part; the changes and the serial belong to UndoRecord and are
    // filled in below.
    static_cast<MoveRecord&>(record) = move;
    record.changes = TurnJournal::diff_pawns(now, pawns);
    record.serial = serial;
    return record;
}

void JournalEntry::announce(const GameEvents& events) const
{
    for (const auto& effect : effects)
        effect(events);
}

JournalEntry& TurnJournal::begin_move(
    const PawnList& pawns, const DicePool& pool, const Ids& locked, const MoveRecord& move)
{
    // The serial goes up even after moves were cut: after moves 0 and 1, cutting the last makes
    // the next one 2. Reactions held under serial 1 thus can't be mixed up with it. The returned
    // reference is valid only until the list of moves changes.
    return _entries.emplace_back(JournalEntry{_next_serial++, pawns, pool, locked, move, {}});
}

JournalEntry TurnJournal::pop_first()
{
    // The journal must not be empty.
    JournalEntry first = std::move(_entries.front());
    _entries.erase(_entries.begin());
    return first;
}

void TurnJournal::announce_all(const GameEvents& events) const
{
    for (const JournalEntry& entry : _entries)
        entry.announce(events);
}

std::vector<MoveIntent> TurnJournal::to_intent_moves() const
{
    std::vector<MoveIntent> moves;
    for (const JournalEntry& entry : _entries)
        if (!entry.move.die_ids.empty())
            moves.push_back({entry.move.die_ids[0], entry.move.pawn_id});
    return moves;
}

std::vector<PawnChange> TurnJournal::diff_pawns(const PawnList& now, const PawnList& then)
{
    std::vector<PawnChange> changes;
    // A pawn that went from progress 4 to 9 gives `from` 9 and `to` 4. Pawns that are missing from
    // the earlier position are skipped.
    for (const Pawn& pawn : now)
        if (const Pawn* before = then.find(pawn.id); before && *before != pawn)
            changes.push_back({pawn, *before});
    return changes;
}
