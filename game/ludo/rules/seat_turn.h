#pragma once
#include "game/ludo/rules/dice_pool.h"
#include "game/ludo/rules/moves.h"

/// What a seat can do now. Reads the position once, for whoever has several questions about it; good until a pawn moves
/// or is locked.
class SeatTurn {
public:
    SeatTurn(int seat, const PawnList& all_pawns, const Ids& locked_pawn_ids, bool double_six_active,
        const MatchRules& rules)
        : _position(all_pawns, rules),
          _locked_pawn_ids(locked_pawn_ids),
          _seat(seat),
          _double_six_active(double_six_active)
    {
    }

    const PawnList& pawns() const { return _position.pawns(); }
    const MatchRules& rules() const { return _position.rules(); }

    bool may_move(const Pawn& pawn) const { return pawn.player == _seat && !_locked_pawn_ids.contains(pawn.id); }
    MoveResult try_move(const Pawn& pawn, int die_value) const
    {
        return judge_move(_position, pawn, die_value, _double_six_active);
    }
    MoveResult try_combined_dice_move(const Pawn& pawn, const DieValues& values) const
    {
        return judge_combined_move(_position, pawn, values);
    }
    bool can_play(const Pawn& pawn, int die_value) const { return may_move(pawn) && try_move(pawn, die_value).legal; }
    bool can_play(int die_value) const;
    /// Those of the dice that no pawn of the seat could play once `move` has been made.
    Ids dice_wasted_by(const MoveResult& move, const Pawn& pawn, const DicePool& other_dice) const;

private:
    const Position _position;
    const Ids& _locked_pawn_ids;
    const int _seat;
    const bool _double_six_active;
};
