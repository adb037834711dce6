#pragma once

class Tree;

/// Gives every match its heads-up display.
void open_hud(Tree& tree);
