#pragma once
#include "game/ludo/rules/move_result.h"
#include "game/ludo/rules/position.h"

// Single moves on a position that was read once: what RuleEngine's answers are made of.

MoveResult judge_move(const Position& position, const Pawn& pawn, int die_value, bool double_six_active);
/// Several dice as one move.
MoveResult judge_combined_move(const Position& position, const Pawn& pawn, const DieValues& values);
/// Moves the pawn and its victims when the move is legal.
void carry_out(const MoveResult& move, Pawn& pawn, PawnList& all_pawns, const MatchRules& rules);
