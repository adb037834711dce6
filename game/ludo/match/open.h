#pragma once

class Tree;

/// The event bus, the set-up, the turn engine, saved games and scenarios.
void open_match(Tree& tree);
