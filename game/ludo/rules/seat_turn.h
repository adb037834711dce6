#pragma once
#include "game/ludo/rules/dice_pool.h"
#include "game/ludo/rules/moves.h"

/// Answers questions about what a seat can do now. It reads the position only once, so use it for several questions. It
/// is outdated as soon as a pawn moves or is locked, and refers to the lists and rules that it was made from.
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
    /// Returns the ids of the `other_dice` that no pawn of the seat could play after `move`.
    Ids dice_wasted_by(const MoveResult& move, const Pawn& pawn, const DicePool& other_dice) const;

private:
    const Position _position;
    const Ids& _locked_pawn_ids;
    const int _seat;
    const bool _double_six_active;
};
