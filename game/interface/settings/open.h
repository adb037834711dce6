#pragma once

class Tree;

/// The player's wishes, the language among them.
void open_settings(Tree& tree);
