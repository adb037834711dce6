#pragma once

class Tree;

/// Starts the service for the player's preferences, including the language.
void open_settings(Tree& tree);
