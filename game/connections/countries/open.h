/*
 * Declares the function that starts the countries service in a tree.
 */
#pragma once
class Tree;

void open_countries(Tree& tree);
