/*
 * Declares the function that registers the privacy and blocked players scenes.
 */
#pragma once
class Tree;

void open_safety(Tree& tree);
