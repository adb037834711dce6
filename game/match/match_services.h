#pragma once

class Tree;

/// Starts what a match needs and what outlives it: the event bus, the set-up, the turn engine, saved games
/// and scenarios.
void start_match_services(Tree& tree);
