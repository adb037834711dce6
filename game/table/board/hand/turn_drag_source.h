#pragma once
#include "game/table/board/hand/drag_source.h"

class MatchPresenter;

/// Lets the player drag pawns where the turn's dice allow, and back to where they were.
class TurnDragSource : public DragSource {
public:
    /// `board` shows the pawns that the player touches. They can only be dragged if the match is played on this board.
    explicit TurnDragSource(const MatchPresenter& board) : _board(board) { }

    int drag_active_pawn_id() const override;
    std::vector<DragOffer> drag_destinations(int pawn_id) const override;
    std::vector<DragOffer> drag_returns(int pawn_id) const override;
    bool drag_play(int pawn_id, const DragOffer& landing) override;

private:
    /// True if the match is played on this board and waits for the player.
    bool _is_ready() const;

    const MatchPresenter& _board;
};
