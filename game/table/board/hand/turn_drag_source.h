#pragma once
#include "game/table/board/hand/drag_source.h"

class MatchPresenter;

/// Lets pawns be brought where the dice of the turn allow, and back where they were.
class TurnDragSource : public DragSource {
public:
    /// `board`: the pawns that are touched. Those that the match is not played with stay where they are.
    explicit TurnDragSource(const MatchPresenter& board) : _board(board) { }

    int drag_active_pawn_id() const override;
    std::vector<DragOffer> drag_destinations(int pawn_id) const override;
    std::vector<DragOffer> drag_returns(int pawn_id) const override;
    bool drag_play(int pawn_id, const DragOffer& landing) override;

private:
    /// The match waits for this board.
    bool _is_ready() const;

    const MatchPresenter& _board;
};
