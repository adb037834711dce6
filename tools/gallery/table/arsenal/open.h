#pragma once

class Tree;

/// "scenes/test/arsenal_things": all that can lie on the board or hang on a pawn, from near by.
void add_arsenal_things();
/// "scenes/test/arsenal_…": matches with items on the board, and what each of them does; "…_top" from above, "…_quiet"
/// with reduced motion. "…_match" is played by the computer alone.
void add_arsenal_moments();
/// "scenes/test/arsenal_hud_…": the player's bag and all that he does with it.
void add_arsenal_hud();
/// "scenes/debug/arsenal_demo": a match at once, as the command line asks for it.
void add_arsenal_demo(Tree& tree);

inline void open_gallery_arsenal(Tree& tree)
{
    add_arsenal_things();
    add_arsenal_moments();
    add_arsenal_hud();
    add_arsenal_demo(tree);
}
