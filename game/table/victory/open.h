#pragma once

class Tree;

/// Adds the victory screen to every match.
void open_victory(Tree& tree);
