#pragma once
#include "game/table/board/match_scene.h"

/// "scenes/test/race_…": races against three computers, at the start, in full swing and near the end; "…_top" from
/// above. In "…_watched" a computer plays for the person, too. "scenes/test/race_marks…": all that the board can show;
/// "scenes/test/race_hand_…": what the player does with his dice, and what he is told.
void open_gallery_runner(Tree& tree);
void add_race_moments();
/// "scenes/debug/runner_demo": a race at once, as the command line asks for it.
void add_runner_demo(Tree& tree);
/// A person in the first seat; without pawns, all are at home.
std::unique_ptr<MatchScene> race_against_computers(const std::vector<Pawn>& pawns, bool is_from_above);
