#pragma once

class Tree;

/// Starts the services for clubs and registers their screens.
void open_clubs(Tree& tree);
