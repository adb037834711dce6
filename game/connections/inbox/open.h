/*
 * Declares the entry point for opening the inbox from a scene tree.
 */
#pragma once
class Tree;

void open_inbox(Tree& tree);
