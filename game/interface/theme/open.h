#pragma once

class Tree;

/// Gives the interface the game's look.
void open_theme(Tree& tree);
