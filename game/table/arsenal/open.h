#pragma once

class Tree;

/// Adds the arsenal to the variants that matches can be played in.
void open_arsenal(Tree& tree);
