/*
 * Declares the function that registers the scenes of the pass.
 */
#pragma once
class Tree;

void open_pass(Tree& tree);
