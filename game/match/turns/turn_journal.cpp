/*
 * Records the pawns, dice and locks that each move began with, together with the effects it leaves
 * to be announced. An undo record is made by comparing the current pawns with the recorded ones,
 * and announcing replays the effects in the order of the moves.
 */
#include "game/match/turns/turn_journal.h"

UndoRecord JournalEntry::undo_from(const PawnList& now) const
{
    UndoRecord record;
    static_cast<MoveRecord&>(record) = move;
    record.changes = TurnJournal::diff_pawns(now, pawns);
    record.serial = serial;
    return record;
}

JournalEntry& TurnJournal::begin_move(
    const PawnList& pawns, const DicePool& pool, const Ids& locked, const MoveRecord& move)
{
    return _entries.emplace_back(JournalEntry{_next_serial++, pawns, pool, locked, move, {}});
}

void TurnJournal::announce_all(const GameEvents& events) const
{
    for (const JournalEntry& entry : _entries)
        for (const auto& announce : entry.effects)
            announce(events);
}

std::vector<PawnChange> TurnJournal::diff_pawns(const PawnList& now, const PawnList& then)
{
    std::vector<PawnChange> changes;
    // Leaves out pawns that are unchanged or have no counterpart.
    for (const Pawn& pawn : now)
        if (const Pawn* before = then.find(pawn.id); before && *before != pawn)
            changes.push_back({pawn, *before});
    return changes;
}
