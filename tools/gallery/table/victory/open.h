#pragma once

class Tree;

/// "scenes/test/victory_…": matches that end, each with another result. "scenes/demo/victory_screen_demo": all of that
/// in a phone's frame, at the press of a key.
void open_gallery_victory(Tree& tree);
