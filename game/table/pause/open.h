#pragma once

class Tree;

/// Adds a menu to each match, and registers the screen with saved matches.
void open_pause(Tree& tree);
