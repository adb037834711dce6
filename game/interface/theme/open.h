#pragma once

class Tree;

/// Sets the game's theme for the interface and adds icons.
void open_theme(Tree& tree);
