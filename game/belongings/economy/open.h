#pragma once
class Tree;

/// Starts the services for coins, energy, worn looks and the rewards of matches.
void open_economy(Tree& tree);
