#pragma once
class Tree;

void open_groups(Tree& tree);
