/*
 * Declares the function that registers the sponsor demo as an errand.
 */
#pragma once

class Tree;

/// "scenes/demo/morvane_sponsor_demo".
void open_gallery_sponsor(Tree& tree);
