#pragma once

class Tree;

/// "scenes/test/tournament_…": player tournaments in every state, and the card for sharing them.
void open_gallery_tournaments(Tree& tree);
