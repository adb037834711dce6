#pragma once

class Tree;

/// Starts the event bus, the game setup, the turn engine, saved games and scenarios.
void open_match(Tree& tree);
