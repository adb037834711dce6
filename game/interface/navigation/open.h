#pragma once

class Tree;

/// The way from screen to screen, and what is shown until the next one is there.
void open_navigation(Tree& tree);
