#pragma once

class Tree;

/// "scenes/test/home_live": the home screen while others are playing. "scenes/test/terms": the terms of use, which are
/// shown before a player's first match.
void open_gallery_menus(Tree& tree);
