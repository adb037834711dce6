#pragma once
class Tree;

void open_economy(Tree& tree);
