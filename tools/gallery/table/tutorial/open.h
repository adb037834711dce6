#pragma once

class Tree;

/// "scenes/test/tip_barrier_block" and its kind: each tip as its reader sees it, over a match.
void open_gallery_tutorial(Tree& tree);
