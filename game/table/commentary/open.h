#pragma once

class Tree;

/// Starts the commentator. Players choose in the settings how loud and how often they hear comments.
void open_commentary(Tree& tree);
