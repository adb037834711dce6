#pragma once
class Tree;
void open_runner(Tree& tree);
