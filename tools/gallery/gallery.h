#pragma once

/// Registers "scenes/test/gallery": every widget in every state, every style box, texts of many scripts.
void add_gallery();
/// Registers "scenes/test/dialogs": questions, a sheet, the way from screen to screen.
void add_dialog_gallery();
