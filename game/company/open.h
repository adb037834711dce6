/*
 * Declares the function that starts the company services in a tree.
 */
#pragma once
class Tree;

void open_company(Tree& tree);
