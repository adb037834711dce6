/*
 * Declares the call that starts the online services on a tree.
 */
#pragma once
class Tree;

void open_online(Tree& tree);
