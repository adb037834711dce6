#pragma once

class Tree;

/// "scenes/test/tournament_…".
void open_gallery_tournaments(Tree& tree);
