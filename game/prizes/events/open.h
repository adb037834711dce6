/*
 * Declares the function that sets up events in a tree.
 */
#pragma once
class Tree;

void open_events(Tree& tree);
