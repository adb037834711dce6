#pragma once

class Tree;

/// The way from screen to screen, and short notices over all of them.
void open_navigation(Tree& tree);
