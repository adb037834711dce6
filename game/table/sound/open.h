#pragma once

class Tree;

/// Music and sounds.
void open_sound(Tree& tree);
