#pragma once

class Tree;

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
/// "scenes/test/long_lists": a ranking and a chat without end.
void add_club_sample();

inline void open_gallery_widgets(Tree&)
{
    add_theme_preview();
    add_icon_gallery();
    add_dialog_gallery();
    add_effect_gallery();
    add_sample_screen();
    add_setup_sample();
    add_club_sample();
}
