#pragma once

class Tree;

/// "scenes/test/victory_…": how matches end, for the winner and the others, around one device, online and watched.
void open_gallery_victory(Tree& tree);
