#pragma once

class Tree;

/// "scenes/test/stakes": the tables with an entry fee, for a player who can't afford all of them.
void open_gallery_stakes(Tree& tree);
