#pragma once
#include "game/ludo/rules/move_result.h"
#include "game/ludo/rules/position.h"

// The functions that RuleEngine is built on. They judge single moves in a Position, which several calls can share.

MoveResult judge_move(const Position& position, const Pawn& pawn, int die_value, bool double_six_active);
/// Judges several dice played as one move.
MoveResult judge_combined_move(const Position& position, const Pawn& pawn, const DieValues& values);
/// Moves the pawn and its victims. Does nothing if the move is not legal.
void carry_out(const MoveResult& move, Pawn& pawn, PawnList& all_pawns, const MatchRules& rules);
