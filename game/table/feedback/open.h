#pragma once

class Tree;

/// Gives every match its comic words and its notices.
void open_feedback(Tree& tree);
