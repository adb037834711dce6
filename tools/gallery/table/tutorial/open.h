#pragma once

class Tree;

/// "scenes/test/tip_barrier_block" and so on: each tip of the tutorial, shown over a match.
void open_gallery_tutorial(Tree& tree);
