/*
 * Declares the one call that puts missions into a `Tree`.
 */
#pragma once
class Tree;

void open_missions(Tree& tree);
