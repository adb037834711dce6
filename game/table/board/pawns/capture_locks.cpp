/*
 * Adds and removes lock icons as the match reports captures, undone moves, turns and new games.
 * There is no list of locks: the icon below a pawn's socket is itself the record, found by its
 * node name.
 */
#include "game/table/board/pawns/capture_locks.h"
#include "engine/scene/tree.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/turns/turn_manager.h"
#include "game/table/board/effects/emoji3d.h"
#include "game/table/board/pawns/pawn_controller.h"

static constexpr float HEIGHT_OFFSET = 0.13f; ///< above the head
static constexpr float SIZE = 0.12f;

void CaptureLocks::ready()
{
    auto& events = service<GameEvents>();
    // A victim loses the lock that it may have earned by an earlier capture.
    events.capture_impact.connect(this, [this](const Pawn& victim, const Pawn& captor) {
        _remove_lock(victim.id);
        _add_lock(captor.id);
    });
    events.move_undone.connect(this, [this](const UndoRecord& record) { _remove_lock(record.pawn_id); });
    events.turn_ended.connect(this, [this](int, int next_player) { _clear_seat(next_player); });
    events.game_started.connect(this, [this] {
        for (int id = 0; id < PawnList::CAPACITY; id++)
            _remove_lock(id);
    });
}

void CaptureLocks::restore(const Ids& pawn_ids)
{
    for (const int id : pawn_ids)
        _add_lock(id);
}

void CaptureLocks::_add_lock(int pawn_id)
{
    PawnFigure* pawn = _pawns.get_pawn_body(pawn_id);
    // A pawn that captures again keeps its one lock.
    if (!pawn || pawn->socket.at(NAME))
        return;
    add_emoji(pawn->socket, NAME, "🔒", SIZE, 10).set_position({0, pawn->head_height() + HEIGHT_OFFSET, 0});
}

void CaptureLocks::_remove_lock(int pawn_id)
{
    if (PawnFigure* pawn = _pawns.get_pawn_body(pawn_id))
        if (Node* lock = pawn->socket.at(NAME))
            lock->queue_free();
}

Task<> CaptureLocks::_clear_seat(int seat)
{
    // The match can be ahead of the board, so the locks stay until the moves have been shown. If
    // the wait returns false, nothing is removed.
    if (!co_await service<TurnManager>().all_shown())
        co_return;
    for (const PawnFigure* pawn : _pawns.get_pawn_bodies_for_seat(seat))
        _remove_lock(pawn->pawn_id);
}
