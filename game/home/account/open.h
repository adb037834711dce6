/*
 * Declares open_account, which is given the scene tree.
 */
#pragma once
class Tree;

void open_account(Tree& tree);
