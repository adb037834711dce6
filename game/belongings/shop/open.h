#pragma once
class Tree;

/// Starts the shop's service and registers its screen.
void open_shop(Tree& tree);
