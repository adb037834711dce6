/*
 * Declares the function that provides the stake table service on a tree.
 */
#pragma once
class Tree;

void open_stakes(Tree& tree);
