/*
 * Declares the function that starts the season's services on a tree.
 */
#pragma once
class Tree;

void open_season(Tree& tree);
