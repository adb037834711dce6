#pragma once

class Tree;

/// "scenes/ui/theme_preview": the design system on one page.
void add_theme_preview();
/// "scenes/test/icons": every icon by name.
void add_icon_gallery();
/// "scenes/test/dialogs": questions, a sheet, and transitions between screens.
void add_dialog_gallery();
/// "scenes/test/effects": a victory with all celebration effects.
void add_effect_gallery();
/// "scenes/test/sample": a screen that is built like those of the game.
void add_sample_screen();
/// "scenes/test/setup": the setup of a match.
void add_setup_sample();
/// "scenes/test/long_lists": a very long leaderboard and chat.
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
