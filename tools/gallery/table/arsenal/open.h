#pragma once

class Tree;

/// "scenes/test/arsenal_objects": everything that can lie on the board or be attached to a pawn, close up;
/// "arsenal_crates", "arsenal_devices", "arsenal_marks": some of it, with more room.
void add_arsenal_objects();
/// "scenes/test/arsenal_…": matches with items on the board, and the effect of each item; "…_top": from above;
/// "…_quiet": with reduced motion. In "…_match", only computer players play.
void add_arsenal_moments();
/// "scenes/test/arsenal_hud_…": the player's bag, and how its items are used.
void add_arsenal_hud();
/// "scenes/debug/arsenal_demo": starts a match immediately, with the options from the command line.
void add_arsenal_demo(Tree& tree);

inline void open_gallery_arsenal(Tree& tree)
{
    add_arsenal_objects();
    add_arsenal_moments();
    add_arsenal_hud();
    add_arsenal_demo(tree);
}
