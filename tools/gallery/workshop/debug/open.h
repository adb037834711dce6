#pragma once

class Tree;

/// Lays the developers' menu over all screens. "scenes/debug/cheat_menu" is the home screen with it open.
void open_gallery_debug(Tree& tree);
