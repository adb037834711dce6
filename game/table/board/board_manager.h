#pragma once
#include "game/ludo/match/board_model.h"
#include "game/table/board/table/board_root.h"

/// The match's pawns and their positions on the board.
///
/// Positions are in the board's coordinates, which are also those of the world. Functions that return a position always
/// return one: a seat or slot that the board doesn't have is replaced by the nearest sensible place.
class BoardManager : public BoardModel {
public:
    /// Replaces the pawns with new ones, all in their yards.
    void setup(BoardRoot& board, const Seats& active_seats);
    BoardRoot& board() const { return *_board; }
    /// Returns false and logs a warning if no match can be played on the board.
    bool validate_board() const;

    /// Returns the cell of a pawn on the track or in the sanctuary, and {0, 0} for any other pawn.
    static Cell cell_of(const Pawn& pawn);
    /// Returns the pawn's position. For `siblings`, see capture_slot().
    Vec3 cell_world_position(const Pawn& pawn, const Ids& siblings = {}) const;
    /// Returns the position of one of a captor's `count` hostages.
    Vec3 capture_position(int captor, int slot, int count) const;
    Vec3 world_position_for_progress(int seat, int progress) const;
    /// Returns the direction of the pawn's last step as a unit vector, or 0 for a pawn in a yard.
    Vec3 facing_direction_for_progress(const Pawn& pawn) const;
    /// Returns the middle of the seat's yard.
    Vec3 seat_world_position(int seat) const;
    /// Returns null if the board has no such seat.
    Node3D* get_sticker_spawn_point(int seat) const;

    /// Lays an overlay over a seat's yard, in place of the former one. Null removes it.
    void set_yard_overlay(int seat, std::unique_ptr<Node3D> overlay);
    /// Does the same for the whole board. Returns the overlay.
    Node3D* set_arena_overlay(std::unique_ptr<Node3D> overlay);
    bool has_arena() const;

private:
    static Vec3 _slot(const Node3D& group, int seat, int slot);

    Weak<BoardRoot> _board;
};
