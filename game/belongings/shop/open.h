#pragma once
class Tree;

void open_shop(Tree& tree);
