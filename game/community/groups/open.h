#pragma once
class Tree;

/// Starts the service for groups of friends and registers their screens.
void open_groups(Tree& tree);
