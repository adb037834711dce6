#pragma once

class Tree;

/// Starts the services for navigation and registers the loading screen.
void open_navigation(Tree& tree);
