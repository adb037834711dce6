#pragma once

class Tree;

/// The screen on which the player changes his settings.
void open_settings_screen(Tree& tree);
