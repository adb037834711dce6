#pragma once

class Tree;

/// Adds races to the variants that can be played, and prepares each match that is one.
void open_runner(Tree& tree);
