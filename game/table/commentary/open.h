#pragma once

class Tree;

/// Has somebody comment on each match, as loud and as often as the player wishes.
void open_commentary(Tree& tree);
