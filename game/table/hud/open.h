#pragma once

class Tree;

/// Adds the heads-up display to every match.
void open_hud(Tree& tree);
