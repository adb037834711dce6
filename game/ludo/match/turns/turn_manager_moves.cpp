/*
 * Carries out a pawn's move and passes its consequences on in two ways: as signals for the rules
 * and as queued events for the display. _play_pawn changes the pawns first, so it keeps a copy of
 * the old ones, from which barrier changes and the starting points of the animation are worked
 * out. If the turn has a journal, the move must be recorded there before the later steps read its
 * serial.
 */
#include "game/ludo/match/turns/turn_manager.h"
#include <numeric>

namespace {

/// The barriers on the ring. The owner of each is the first seat in board order that has a pawn there.
struct BarrierCells {
    // Runs parallel to owners: the same index in both lists describes one barrier.
    Ids cells;
    Ids owners;

    BarrierCells(const PawnList& pawns, const MatchRules& rules)
    {
        for (const Pawn& pawn : pawns) {
            const int cell = RuleEngine::get_ring_index(pawn);
            if (cell >= 0 && !cells.contains(cell) && RuleEngine::is_barrier_at(cell, pawns, rules)) {
                cells.add(cell);
                owners.add(pawn.player);
            }
        }
    }
    Ids missing_in(const BarrierCells& other) const
    {
        Ids missing;
        for (const int cell : cells)
            if (!other.cells.contains(cell))
                missing.add(cell);
        return missing;
    }
    // The cell must be in cells; otherwise the index would lie past the end of owners.
    int owner_of(int cell) const { return owners[int(std::find(cells.begin(), cells.end(), cell) - cells.begin())]; }
};

}

static MoveRecord _record_of(const Pawn& pawn, const DicePool& dice, const MoveResult& result, const Ids& victims)
{
    MoveRecord record{.player = pawn.player, .pawn_id = pawn.id};
    for (const Die& die : dice)
        record.die_ids.add(die.id);
    record.values = dice.values();
    record.forms_barrier = result.forms_barrier;
    record.enters_home = result.enters_home;
    record.finishes = result.finishes;
    record.captured_ids = victims;
    record.new_state = result.new_state;
    record.new_progress = result.new_progress;
    return record;
}

/// Moves the pawn by one die, or by several as one move, and emits the signals for everything that follows.
void TurnManager::_play_pawn(Pawn& pawn, const DicePool& dice)
{
    PawnList& pawns = _board->all_pawns;
    const PawnList before = pawns;
    const Turn turn_before = _turn;
    const DieValues values = dice.values();
    // Dice of 3 and 5 played as one move give a value of 8.
    const int value = std::accumulate(values.begin(), values.end(), 0);
    const MoveResult result = _turn.play(pawn, dice, pawns, _rules);
    if (!result.legal)
        return;
    const Ids victims = result.victims();
    // The record gets the pool and locked pawns from before the move, because _turn.play has
    // already changed the current ones.
    if (_journal) {
        _auto_play_suppressed = false;
        _journal->begin_move(
            before, turn_before.pool, turn_before.locked_pawn_ids, _record_of(pawn, dice, result, victims));
    }
    _change_state(TurnState::MOVING);
    _events.dice_pool_changed.emit(_turn.seat, _turn.pool);
    _events.move_played.emit(pawn, value, result);
    _announce_final(&GameEvents::move_validated, pawn, value, result);
    for (const int id : victims) {
        const Pawn& victim = *pawns.find(id);
        _events.capture_played.emit(victim, pawn);
        _announce_final(&GameEvents::pawn_captured, victim, pawn);
    }
    // Signal handlers may have ended the match, and the steps below need the board.
    if (!_board)
        return;
    if (_journal)
        _hold_barrier_change(before);
    _present_move(pawn, before, value, result, victims);
    _resolve_landing(pawn);
    _change_state(TurnState::TURN_ENDING);
    _follow_move();
}

void TurnManager::_hold_barrier_change(const PawnList& before)
{
    const BarrierCells old_cells(before, _rules);
    const BarrierCells new_cells(_board->all_pawns, _rules);
    const Ids created = new_cells.missing_in(old_cells);
    const Ids dissolved = old_cells.missing_in(new_cells);
    if (!created.empty() || !dissolved.empty()) {
        // One signal carries both lists but a single owner, and a new barrier takes precedence. If
        // a pawn leaves a barrier on cell 10 and forms one on cell 15, the owner is that of cell
        // 15.
        const int owner = created.empty() ? old_cells.owner_of(dissolved[0]) : new_cells.owner_of(created[0]);
        _announce_final(&GameEvents::barrier_set_changed, owner, created, dissolved);
    }
    _announce_final(&GameEvents::move_confirmed, _journal->last().serial);
}

void TurnManager::_present_move(
    const Pawn& pawn, const PawnList& before, int value, const MoveResult& result, const Ids& victims)
{
    std::vector<CaptureInfo> captures;
    // Each capture lists only the victims after it: for victims 4, 7 and 9, the first lists 7 and
    // 9, the second 9 and the last none. The first travels with the move event, the other two
    // follow as extra events.
    for (int i = 0; i < victims.size(); i++) {
        const Pawn& old = *before.find(victims[i]);
        CaptureInfo capture{*_board->get_pawn_by_id(victims[i]), old.state, old.progress, {}};
        for (int later = i + 1; later < victims.size(); later++)
            capture.sibling_captured_ids.add(victims[later]);
        captures.push_back(capture);
    }
    const Pawn& old = *before.find(pawn.id);
    MoveEvent move{.pawn = pawn,
        .old_state = old.state,
        .old_progress = old.progress,
        .dice_value = value,
        .forms_barrier = result.forms_barrier,
        .enters_home = result.enters_home,
        .finishes = result.finishes};
    if (!captures.empty())
        move.capture = captures[0];
    // While further dice are pending for the active pawn, the move is only a transit and the id is
    // kept for the next one. The last move of the chain is marked direct and clears the id.
    if (pawn.id == _direct_move_pawn_id) {
        // After a capture the pawn stays, so a die that was queued meanwhile will not move it on.
        move.transit = !_pending_die_ids.empty() && pawn.id == _active_pawn_id && captures.empty();
        move.direct = !move.transit;
        if (move.direct)
            _direct_move_pawn_id = -1;
    }
    // Links the queued event to its journal record through the serial.
    if (_journal)
        move.held_serial = _journal->last().serial;
    _queue.enqueue(std::move(move));
    for (std::size_t i = 1; i < captures.size(); i++)
        _queue.enqueue(ExtraCaptureEvent{captures[i], pawn});
}
