#pragma once

class Tree;

/// What room the screen has, the keyboard on it, and the cover between two scenes.
void open_display(Tree& tree);
