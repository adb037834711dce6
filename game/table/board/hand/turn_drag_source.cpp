/*
 * Answers the drag code's questions from the turn manager: which pawn may be dragged, where it may
 * land and where it may go back to. The three queries pass `_is_ready` first, and otherwise give
 * -1 or an empty list.
 */
#include "game/table/board/hand/turn_drag_source.h"
#include "engine/scene/tree.h"
#include "game/ludo/match/turns/turn_manager.h"

bool TurnDragSource::_is_ready() const
{
    const auto* turns = find_service<TurnManager>();
    // The controller is compared by address, so a second board that shows pawns offers no drags.
    // The null test must stay in front of the calls on `turns`.
    return turns && turns->pawn_controller() == &_board && !turns->is_presenting();
}

int TurnDragSource::drag_active_pawn_id() const
{
    return _is_ready() && service<TurnManager>().can_local_player_select() ? service<TurnManager>().get_active_pawn_id()
                                                                           : -1;
}

std::vector<DragOffer> TurnDragSource::drag_destinations(int pawn_id) const
{
    std::vector<DragOffer> offers;
    if (_is_ready())
        for (const Destination& landing : service<TurnManager>().get_pawn_destinations(pawn_id))
            offers.push_back({landing.new_state, landing.new_progress, landing.die_values,
                landing.capture || landing.preview.capture, landing.preview.forms_barrier});
    return offers;
}

std::vector<DragOffer> TurnDragSource::drag_returns(int pawn_id) const
{
    std::vector<DragOffer> offers;
    if (_is_ready())
        for (const UndoReturn& place : service<TurnManager>().get_undo_returns(pawn_id))
            offers.push_back(
                {.new_state = place.new_state, .new_progress = place.new_progress, .undo_index = place.undo_index});
    return offers;
}

bool TurnDragSource::drag_play(int pawn_id, const DragOffer& landing)
{
    auto& turns = service<TurnManager>();
    // Index 0 is a valid return, so only a negative index means a landing to be played with the
    // dice.
    return landing.undo_index >= 0 ? turns.undo_moves_from(landing.undo_index)
                                   : turns.play_pawn_to_landing(pawn_id, landing.new_state, landing.new_progress);
}
