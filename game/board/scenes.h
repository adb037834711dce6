#pragma once

class Tree;

/// Makes the match, the board and the pawns known as scenes.
void add_board_scenes();
/// Starts what matches share: the pawns' looks and ways of moving.
void start_board_services(Tree& tree);
