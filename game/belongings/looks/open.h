#pragma once

class Tree;

void open_looks(Tree& tree);
