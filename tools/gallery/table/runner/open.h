#pragma once
#include "game/table/board/match_scene.h"

/// "scenes/test/race_…": races against three computer players, at the start, in the middle and near the end; "…_top":
/// from above. In "…_watched", the computer also plays for the person.
/// "scenes/test/race_marks…": everything that the board can show.
/// "scenes/test/race_hand_…": what the player can do with the dice, and the messages about it.
void open_gallery_runner(Tree& tree);
void add_race_moments();
/// "scenes/debug/runner_demo": starts a race immediately, with the options from the command line.
void add_runner_demo(Tree& tree);
/// Returns a race with a person in the first seat. Without `pawns`, all pawns start in their yards.
std::unique_ptr<MatchScene> race_against_computers(const std::vector<Pawn>& pawns, bool is_from_above);
