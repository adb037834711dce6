/*
 * Declares the starting function, needing only a forward declaration of `Tree`.
 */
#pragma once
class Tree;

void open_thread(Tree& tree);
