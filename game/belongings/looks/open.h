#pragma once

class Tree;

/// Starts the services for the skins of dice and arenas, and registers the emotes and the preview.
void open_looks(Tree& tree);
