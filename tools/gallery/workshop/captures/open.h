#pragma once

class Tree;

/// "scenes/tools/_capture_…": each writes its pictures and ends.
void open_gallery_captures(Tree& tree);
