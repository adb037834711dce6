#pragma once

class Tree;

/// "scenes/test/victory_…": matches that end, each with another result.
/// "scenes/demo/victory_screen_demo": all results in the frame of a phone, chosen by keys.
void open_gallery_victory(Tree& tree);
