#pragma once

class Tree;

/// The home screen and all that prepares a match.
void open_menus(Tree& tree);
