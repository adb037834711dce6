/*
 * Turns the moves offered by the current drag source into landings on the board, marks them, and
 * finds the landing under a point. Changed moves come in through queue_refresh, which defers
 * _refresh; that picks the pawn, collects its landings and hands them to _show. The lookups return
 * indices into the same _destinations list, so an index holds only until _show replaces the list.
 */
#include "engine/scene/tree.h"
#include "engine/world/camera.h"
#include "game/table/board/hand/pawn_drag_controller.h"
#include "game/table/board/pawns/pawn_controller.h"

// Where the pawns can go, and how this is shown.

DragSource& PawnDragController::_decider()
{
    // The weak reference guards the raw pointer: once the source is destroyed, the turn engine
    // decides again.
    return _source_life ? *_source : _turn;
}

void PawnDragController::queue_refresh()
{
    if (is_in_tree())
        tree().defer_once(*this, "refresh", [this] { _refresh(); });
}

int PawnDragController::_offered_pawn()
{
    if (!_pawns.board_manager)
        return -1;
    // The undo candidate goes before the active pawn, but only while it still has a landing to go
    // back to.
    if (_undo_candidate >= 0 && _decider().drag_returns(_undo_candidate).empty())
        _undo_candidate = -1;
    return _undo_candidate >= 0 ? _undo_candidate : _decider().drag_active_pawn_id();
}

void PawnDragController::_refresh()
{
    if (!is_in_tree())
        return;
    const int pawn = _offered_pawn();
    if (pawn < 0) {
        cancel();
        return _show(-1, {});
    }
    // The player can choose again, so no move is coming for a dropped copy.
    abort_handoff();
    // Must come before the landings are collected, because _destinations_of also adds the ways
    // back while the gesture is DRAGGING.
    if (_pawn != pawn)
        cancel();
    _show(pawn, _destinations_of(pawn));
}

DragDestinations PawnDragController::_destinations_of(int pawn_id)
{
    const Pawn* pawn = _pawns.board_manager->get_pawn_by_id(pawn_id);
    if (!pawn)
        return {};
    DragDestinations destinations;
    for (const DragOffer& offer : _decider().drag_destinations(pawn_id))
        destinations.push_back(_destination(*pawn, offer));
    // Ways back are added only during a drag or for the undo candidate; otherwise the pawn gets
    // just its forward landings.
    if (_gesture != DRAGGING && pawn_id != _undo_candidate)
        return destinations;
    for (const DragOffer& offer : _decider().drag_returns(pawn_id)) {
        const auto is_same = [&](const DragOffer& other) { return other.is_same_landing(offer); };
        // If a way back ends on a landing that is already listed, the earlier offer keeps the
        // place.
        if (std::ranges::none_of(destinations, is_same))
            destinations.push_back(_destination(*pawn, offer));
    }
    return destinations;
}

/// The player brings a pawn home by aiming at the last cell of its lane, not at its place in the sanctuary.
DragDestination PawnDragController::_destination(const Pawn& pawn, const DragOffer& offer) const
{
    DragDestination destination{offer};
    const Pawn landed{pawn.id, pawn.player, offer.new_state, offer.new_progress};
    const bool is_on_way = offer.new_state == PawnState::RING || offer.new_state == PawnState::HOME_LANE
        || offer.new_state == PawnState::FINI;
    const BoardManager& board = *_pawns.board_manager;
    destination.world = is_on_way ? board.world_position_for_progress(pawn.player, offer.new_progress)
                                  : board.cell_world_position(landed);
    if (is_on_way)
        destination.cell = board.cell_of(landed);
    return destination;
}

void PawnDragController::_show(int pawn_id, DragDestinations destinations)
{
    const auto looks_same = [](const DragDestination& a, const DragDestination& b) {
        return a.is_same_landing(b) && a.is_occupied() == b.is_occupied() && a.captures == b.captures;
    };
    const int shown = destinations.empty() ? -1 : pawn_id;
    const bool is_same = shown == _shown_pawn && std::ranges::equal(destinations, _destinations, looks_same);
    _shown_pawn = shown;
    _destinations = std::move(destinations);
    // The new list is stored even if it looks the same, as its offers may differ in ways that the
    // markers don't show. Only the redrawing is skipped.
    if (is_same)
        return;
    if (_destinations.empty() || !_decider().drag_shows_markers())
        _markers.clear_markers();
    else
        _markers.show_markers(_destinations, _dot_scale());
}

/// Enlarges the dots on a small board, so that they stay visible.
float PawnDragController::_dot_scale() const
{
    constexpr float CLEAR_CELL = 32;
    const Camera* eye = _eye();
    const float cell = eye ? eye->units_at(LudoBoardLayout::CENTER) * LudoBoardLayout::CELL_PITCH : CLEAR_CELL;
    // A cell of 25.6 on the screen gives 32 / 25.6 = 1.25. Cells of 32 or more keep the normal
    // size, and very small ones stop at 1.4. The lower bound of 1 prevents a division by zero.
    return glm::clamp(CLEAR_CELL / std::max(cell, 1.f), 1.f, 1.4f);
}

int PawnDragController::destination_index_at(Vec2 screen_point) const
{
    return _destinations.empty() ? -1 : _landing_at(screen_point, _pawns.raycast_pawn_at(screen_point));
}

int PawnDragController::destination_index_at_point(Vec3 point) const
{
    return LandingTap::pick(_destinations, {}, [&](float) { return point; });
}

int PawnDragController::_landing_at(Vec2 screen_point, int hit_pawn_id) const
{
    const Pawn* hit = _pawns.board_manager ? _pawns.board_manager->get_pawn_by_id(hit_pawn_id) : nullptr;
    std::optional<Cell> cell;
    // The body of a pawn can cover other cells on the screen than the one it stands on, so its own
    // cell is passed along with the point.
    if (hit && (hit->state == PawnState::RING || hit->state == PawnState::HOME_LANE))
        cell = BoardManager::cell_of(*hit);
    return LandingTap::pick(_destinations, cell, [&](float height) { return _point_on_board(screen_point, height); });
}
