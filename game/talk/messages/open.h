#pragma once
class Tree;

void open_messages(Tree& tree);
