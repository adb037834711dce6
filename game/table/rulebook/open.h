#pragma once

class Tree;

/// Registers the rule book as a screen, and as an overlay that any module can open.
void open_rulebook(Tree& tree);
