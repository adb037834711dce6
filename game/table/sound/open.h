#pragma once

class Tree;

/// Starts the service for music and sounds.
void open_sound(Tree& tree);
