#pragma once

class Tree;

/// Teaches newcomers during their matches.
void open_tutorial(Tree& tree);
