#pragma once

class Tree;

/// Adds comic words and notices to every match.
void open_feedback(Tree& tree);
