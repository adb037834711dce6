#pragma once

class Tree;

/// Starts the services for screen size, on-screen keyboard and scene transitions.
void open_display(Tree& tree);
