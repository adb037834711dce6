/*
 * Lets callers start the overlay without including its header.
 */
#pragma once
class Tree;

void open_configuration(Tree& tree);
