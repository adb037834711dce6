#pragma once

class Tree;

/// "scenes/test/match_…": matches in positions worth a look, with a first roll that makes something happen.
void add_match_gallery();
/// "scenes/test/moment_…": a capture, a barrier, a full sanctuary, moves taken back; "…_top" from above, "…_quiet" with
/// reduced motion.
void add_moment_gallery();
/// "scenes/test/hand_…": a turn played by hand, to see how pawns are carried.
void add_hand_gallery();
/// "scenes/test/skins": pawns that put a skin on in their colour, and take it off again.
void add_skin_gallery();

inline void open_gallery_match(Tree&)
{
    add_match_gallery();
    add_moment_gallery();
    add_hand_gallery();
    add_skin_gallery();
}
