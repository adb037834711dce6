/*
 * Declares the function that starts the friends services in a tree.
 */
#pragma once
class Tree;

void open_friends(Tree& tree);
