#pragma once

class Tree;

/// Starts the services for changing looks, and registers the screens for them.
void open_wardrobe(Tree& tree);
