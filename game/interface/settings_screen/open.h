#pragma once

class Tree;

/// Registers the settings screen and starts its services.
void open_settings_screen(Tree& tree);
