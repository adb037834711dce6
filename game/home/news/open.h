/*
 * Declares the call that sets up the news for a tree.
 */
#pragma once
class Tree;

void open_news(Tree& tree);
