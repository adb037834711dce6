#pragma once

class Tree;

/// Registers the scenes of the match, the board and the pawns, and starts the services that all matches share: for the
/// looks and motion of pawns, and for the render quality.
void open_board(Tree& tree);
