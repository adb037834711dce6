#pragma once

class Tree;

/// "scenes/test/arsenal_things": all that can lie on the board or hang on a pawn, from near by.
void open_gallery_arsenal(Tree& tree);
