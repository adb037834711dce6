/*
 * Passes on match events as tutorial signals, but only for seats played on this device.
 * Selections, advances, captures and victories go out at once, while offered pawns wait for the
 * board. Barriers and finished pawns can be held back in `_held`, which gives them out or discards
 * them as their move is confirmed or undone.
 */
#include "game/table/tutorial/tutorial_progress_tracker.h"
#include "engine/scene/tree.h"
#include "game/ludo/match/turns/turn_manager.h"

static bool _is_played_here(int seat)
{
    return service<GameSetup>().is_played_here(seat);
}

void TutorialProgressTracker::ready()
{
    auto& events = service<GameEvents>();
    events.pawns_offered.connect(this, &TutorialProgressTracker::_offer);
    events.active_pawn_changed.connect(this, [this](int seat, int pawn_id) {
        // A negative pawn id is passed over, so `pawn_selected` carries only ids from 0 up.
        if (pawn_id >= 0 && _is_played_here(seat))
            pawn_selected.emit(seat, pawn_id);
    });
    events.pawn_advanced.connect(this, [this](const ShownPawn& pawn) {
        if (_is_played_here(pawn.player))
            pawn_advanced.emit(pawn.player, pawn.id);
    });
    events.pawn_captured.connect(this, [this](const Pawn&, const Pawn& captor) {
        if (_is_played_here(captor.player))
            pawn_captured.emit(captor.player);
    });
    events.victory.connect(this, [this](int winner) {
        if (_is_played_here(winner))
            victory.emit(winner);
    });
    events.barrier_formed.connect(this, [this](const ShownPawn& pawn) { _tell_when_final(pawn, barrier_formed); });
    events.pawn_finished.connect(this, [this](const ShownPawn& pawn) { _tell_when_final(pawn, pawn_finished); });
    // Held reports are matched to their move by its serial number. A new game clears them all, so
    // nothing from the last match is reported in the next.
    events.move_confirmed.connect(this, [this](int serial) { _held.release(serial); });
    events.move_undone.connect(this, [this](const UndoRecord& record) { _held.drop(record.serial); });
    events.game_started.connect(this, [this] { _held.clear(); });
}

/// Waits for the board, as the match offers pawns while the dice are still rolling.
Task<> TutorialProgressTracker::_offer(int seat, Ids pawns)
{
    // The cheap checks come first, so an empty offer or another device's seat never waits. `seat`
    // and `pawns` are taken by value because they are still needed after the wait.
    if (!pawns.empty() && _is_played_here(seat) && co_await service<TurnManager>().all_shown())
        pawn_selection_offered.emit(seat, pawns);
}

void TutorialProgressTracker::_tell_when_final(const ShownPawn& pawn, Signal<int>& achieved)
{
    // Copies the seat, as this may run long after `pawn` is gone. The signal can be kept by
    // reference because it is a member of the same tracker as `_held`.
    const auto tell = [seat = pawn.player, &achieved] { achieved.emit(seat); };
    if (_is_played_here(pawn.player) && !_held.stash_if_held(pawn, tell))
        tell();
}
