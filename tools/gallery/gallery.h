#pragma once

/// Registers "scenes/test/gallery": every widget in every state, every style box, texts of many scripts; and the same
/// in the game's look as "scenes/test/widgets".
void add_gallery();
/// Registers "scenes/test/dialogs": questions, a sheet, the way from screen to screen.
void add_dialog_gallery();
/// Registers "scenes/test/drawing": surfaces, shapes, letters and scripts as the canvas draws them.
void add_drawing_gallery();
/// Registers "scenes/test/icons": every icon by name.
void add_icon_gallery();
/// Registers "scenes/test/match_…": matches in positions worth a look, with a first roll that makes something happen.
void add_match_gallery();
/// Registers "scenes/test/moment_…": a capture, a barrier, a full sanctuary, moves taken back; "…_top" from above,
/// "…_quiet" with reduced motion.
void add_moment_gallery();
/// Registers "scenes/test/sample": a screen as those of the game are built.
void add_sample_screen();
/// Registers "scenes/test/effects": a victory with all that celebrates.
void add_effect_gallery();
/// Registers "scenes/test/hand_…": a turn played by hand, to see how pawns are carried.
void add_hand_gallery();
/// Registers "scenes/test/setup": a match in preparation.
void add_setup_sample();
