#pragma once

class Tree;

/// Adds the developers' menu to all screens. "scenes/debug/cheat_menu" is the home screen with the menu open.
void open_gallery_debug(Tree& tree);
