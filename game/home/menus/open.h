#pragma once

class Tree;

/// Adds the home screen and the screens that set up a match.
void open_menus(Tree& tree);
