#pragma once

class Tree;

/// The rule book, as a screen and over all others.
void open_rulebook(Tree& tree);
