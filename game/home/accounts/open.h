#pragma once
class Tree;

void open_accounts(Tree& tree);
