#pragma once
#include "game/ludo/match/board_model.h"
#include "game/table/board/table/board_root.h"

/// The match's pawns, and where on the board each of them belongs.
///
/// Places are in the board's coordinates, which are those of the world. Every question has an answer: what is not on
/// the board stands at the nearest place that makes sense.
class BoardManager : public BoardModel {
public:
    /// Makes the pawns anew, all in their yards.
    void setup(BoardRoot& board, const Seats& active_seats);
    BoardRoot& board() const { return *_board; }
    /// False, with a warning, when no match can be played on it.
    bool validate_board() const;

    /// Where on the way that pawn stands; {0, 0} for one that stands elsewhere.
    static Cell cell_of(const Pawn& pawn);
    /// Where that pawn stands. `siblings`: see capture_slot().
    Vec3 cell_world_position(const Pawn& pawn, const Ids& siblings = {}) const;
    /// The place of one of a captor's `count` hostages.
    Vec3 capture_position(int captor, int slot, int count) const;
    Vec3 world_position_for_progress(int seat, int progress) const;
    /// The way of the last step that led there, of length 1; 0 for a pawn in a yard.
    Vec3 facing_direction_for_progress(const Pawn& pawn) const;
    /// The middle of the seat's yard, in the world.
    Vec3 seat_world_position(int seat) const;
    /// Nothing for a seat that the board has not.
    Node3D* get_sticker_spawn_point(int seat) const;

    /// Lays something over a seat's yard, instead of what lay there; nothing takes it away.
    void set_yard_overlay(int seat, std::unique_ptr<Node3D> overlay);
    /// The same for the whole board.
    Node3D* set_arena_overlay(std::unique_ptr<Node3D> overlay);
    bool has_arena() const;

private:
    static Vec3 _slot(const Node3D& group, int seat, int slot);

    Weak<BoardRoot> _board;
};
