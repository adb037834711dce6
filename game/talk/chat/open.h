#pragma once
class Tree;

void open_chat(Tree& tree);
