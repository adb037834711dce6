#pragma once
class Tree;

/// "scenes/test/player_selection": friends to be ticked, at most three.
void open_gallery_social(Tree& tree);
