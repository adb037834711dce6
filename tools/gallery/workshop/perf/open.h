/*
 * Declares the call that registers the navigation probe as an errand.
 */
#pragma once

class Tree;

/// "scenes/tools/perf/nav_probe".
void open_gallery_perf(Tree& tree);
