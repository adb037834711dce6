/*
 * Declares the function that opens the inbox screen.
 */
#pragma once
class Tree;

void open_notifications(Tree& tree);
