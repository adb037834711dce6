#pragma once

class Tree;

/// "scenes/clubs/symbols": each symbol on each shape. "scenes/clubs/colors": each colour on every other. Both are drawn
/// in the smallest size that the game uses; with "_large" in the size of a club's page.
void open_gallery_emblems(Tree& tree);
