#pragma once

class Tree;

/// "scenes/test/match_…": matches in interesting positions, with a first roll that makes something happen.
void add_match_gallery();
/// "scenes/test/moment_…": a capture, a barrier, a full sanctuary, undone moves and others; "…_top": from above;
/// "…_quiet": with reduced motion.
void add_moment_gallery();
/// "scenes/test/hand_…": a turn played with simulated touches, to see how pawns are carried.
void add_hand_gallery();
/// "scenes/test/skins": pawns that put on a skin in their colour, and take it off again.
void add_skin_gallery();
/// "scenes/test/intro_…": the beginning of a match, with two and with four seats.
void add_intro_gallery();
/// "scenes/test/gesture_…": the pawns' gestures, made by each seat in turn.
void add_gesture_gallery();
/// "scenes/test/close_up…": two captures with the camera close to them.
void add_close_up_gallery();
/// "scenes/board/match_intro_preview": the beginning of a match, with controls for all of its settings.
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
