/*
 * Offers the one call that sets up reactions for a tree.
 */
#pragma once
class Tree;

void open_reactions(Tree& tree);
