#pragma once

class Tree;

/// Each page of the rule book as a scene: scenes/test/rulebook/barrieres, scenes/test/rulebook/barriere_pile.
void open_gallery_rulebook(Tree& tree);
