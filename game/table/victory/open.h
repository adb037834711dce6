#pragma once

class Tree;

/// Has every match end on the victory screen.
void open_victory(Tree& tree);
