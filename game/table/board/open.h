#pragma once

class Tree;

/// The scenes of the match, the board and the pawns, and what matches share: how pawns look and move, and how finely
/// the world is drawn.
void open_board(Tree& tree);
