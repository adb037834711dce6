/*
 * Tells how many of a seat's pawns are home, and celebrates when the last one arrives. Counts are
 * taken from the shown pawns each time; only the seats already announced are remembered. setup has
 * to come first, because the event handlers use the board without checking it.
 */
#include "game/table/board/sanctuary/sanctuary_controller.h"
#include "engine/base/log.h"
#include "engine/scene/tree.h"
#include "game/ludo/match/game_events.h"
#include "game/table/board/effects/sanctuary_fx.h"

void SanctuaryController::setup(BoardManager& board, PawnController& pawns)
{
    _board = board;
    _pawns = pawns;
    // Seats that are full already must be noted before pawn_finished can announce them.
    _note_full_seats();
    auto& events = service<GameEvents>();
    events.pawn_finished.connect(this, &SanctuaryController::_on_pawn_finished);
    events.move_undone.connect(this, &SanctuaryController::_note_full_seats);
}

int SanctuaryController::get_pawn_count(int seat) const
{
    return _pawns ? RuleEngine::count_finished_pawns(seat, _pawns->shown_pawns()) : 0;
}

int SanctuaryController::get_next_available_slot(int seat) const
{
    for (int slot = 0; slot < BoardConfig::PAWNS_PER_PLAYER; slot++) {
        // Slots follow pawn ids, not the order of arrival. With 4 pawns per player, seat 2 owns
        // ids 8 to 11. A pawn that isn't found counts as a free slot.
        const int id = seat * BoardConfig::PAWNS_PER_PLAYER + slot;
        const Pawn* pawn = _pawns ? _pawns->shown_pawns().find(id) : nullptr;
        if (!pawn || pawn->state != PawnState::FINI)
            return slot;
    }
    return -1;
}

// Stores nothing and only warns about a wrong state.
void SanctuaryController::register_pawn(const Pawn& pawn)
{
    if (pawn.state != PawnState::FINI)
        log_warning("SanctuaryController.register_pawn: pion id={} pas à l'état FINI.", pawn.id);
}

/// Seats that are already complete are not announced, unless a move is undone and they complete again.
void SanctuaryController::_note_full_seats()
{
    reset();
    for (const int seat : _board->active_players)
        if (is_full(seat))
            _announced.add(seat);
}

void SanctuaryController::_on_pawn_finished(const Pawn& pawn)
{
    if (!is_full(pawn.player) || _announced.contains(pawn.player))
        return;
    // Noted before the signal, so that a listener that causes another call here doesn't announce
    // the seat twice.
    _announced.add(pawn.player);
    service<GameEvents>().sanctuary_completed.emit(pawn.player);
    Ids finished;
    Vec3 middle(0);
    for (const Pawn& one : _board->pawns_of(pawn.player)) {
        finished.add(one.id);
        // Adding equal shares gives the average position, provided that the seat has all its
        // pawns.
        middle += _board->cell_world_position(one) / float(BoardConfig::PAWNS_PER_PLAYER);
    }
    if (!_pawns)
        return;
    _pawns->celebrate_sanctuary(finished);
    throw_confetti(_pawns.get(), middle + UP * 0.2f, pawn.player);
}
