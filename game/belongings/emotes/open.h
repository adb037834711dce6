#pragma once

class Tree;

/// Starts the service for the emotes that pawns play.
void open_emotes(Tree& tree);
