#pragma once

class Tree;

/// Gives each match its menu, and adds the screen of saved matches.
void open_pause(Tree& tree);
