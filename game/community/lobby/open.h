/*
 * Declares the function that sets up the lobby's services and screens.
 */
#pragma once
class Tree;

void open_lobby(Tree& tree);
