/*
 * Declares the call that adds the wheel to a `Tree`.
 */
#pragma once
class Tree;

void open_wheel(Tree& tree);
