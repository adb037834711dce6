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
/// "scenes/test/intro_…": how a match begins, with two and four seats.
void add_intro_gallery();
/// "scenes/test/gesture_…": what pawns tell, seat by seat.
void add_gesture_gallery();
/// "scenes/test/close_up…": two captures from near by.
void add_close_up_gallery();
/// "scenes/board/match_intro_preview": the same with controls for all that shapes it.
void add_intro_preview();

inline void open_gallery_board(Tree&)
{
    add_match_gallery();
    add_moment_gallery();
    add_hand_gallery();
    add_skin_gallery();
    add_intro_gallery();
    add_intro_preview();
    add_close_up_gallery();
    add_gesture_gallery();
}
