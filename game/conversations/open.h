/*
 * Declares the function that registers the two chat scenes.
 */
#pragma once
class Tree;

void open_conversations(Tree& tree);
