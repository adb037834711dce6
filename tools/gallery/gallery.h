#pragma once

// Scenes to look at, in pictures and in tests. Each folder needs no more than the room that it shows.

// toolkit/
/// "scenes/test/gallery": every widget in every state, every style box, texts of many scripts; and the same in the
/// game's look as "scenes/test/widgets".
void add_toolkit_gallery();
/// "scenes/test/drawing": surfaces, shapes, letters and scripts as the canvas draws them.
void add_drawing_gallery();

// widgets/
/// "scenes/ui/theme_preview": the design system on one page.
void add_theme_preview();
/// "scenes/test/icons": every icon by name.
void add_icon_gallery();
/// "scenes/test/dialogs": questions, a sheet, the way from screen to screen.
void add_dialog_gallery();
/// "scenes/test/effects": a victory with all that celebrates.
void add_effect_gallery();
/// "scenes/test/sample": a screen as those of the game are built.
void add_sample_screen();
/// "scenes/test/setup": a match in preparation.
void add_setup_sample();

// match/
/// "scenes/test/match_…": matches in positions worth a look, with a first roll that makes something happen.
void add_match_gallery();
/// "scenes/test/moment_…": a capture, a barrier, a full sanctuary, moves taken back; "…_top" from above, "…_quiet" with
/// reduced motion.
void add_moment_gallery();
/// "scenes/test/hand_…": a turn played by hand, to see how pawns are carried.
void add_hand_gallery();
/// "scenes/test/skins": pawns that put a skin on in their colour, and take it off again.
void add_skin_gallery();

inline void add_whole_gallery()
{
    add_toolkit_gallery();
    add_drawing_gallery();
    add_theme_preview();
    add_icon_gallery();
    add_dialog_gallery();
    add_effect_gallery();
    add_sample_screen();
    add_setup_sample();
    add_match_gallery();
    add_moment_gallery();
    add_hand_gallery();
    add_skin_gallery();
}
