#pragma once

class Tree;

/// "scenes/clubs/symbols": each symbol on each shape. "scenes/clubs/colors": each colour on each other. Both as small
/// as they are ever shown; with "_large" as in a club's own page.
void open_gallery_emblems(Tree& tree);
