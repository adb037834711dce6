#pragma once

class Tree;

/// "scenes/test/home_live": the home screen while others play; "scenes/test/terms": the question before the very first
/// match.
void open_gallery_menus(Tree& tree);
