/*
 * Declares the function that registers the shockwave test as an errand.
 */
#pragma once

class Tree;

/// "scenes/debug/shockwave_test".
void open_gallery_shockwave(Tree& tree);
