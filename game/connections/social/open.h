/*
 * Declares the function that starts the social services on a tree.
 */
#pragma once
class Tree;

void open_social(Tree& tree);
