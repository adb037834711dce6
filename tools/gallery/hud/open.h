#pragma once

class Tree;

/// "scenes/test/hud_…": matches under their display, for one person and for a table full of them.
void open_gallery_hud(Tree& tree);
