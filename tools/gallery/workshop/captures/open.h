#pragma once

class Tree;

/// "scenes/tools/_capture_…": each scene saves its pictures and ends the program.
void open_gallery_captures(Tree& tree);
