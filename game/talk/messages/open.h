#pragma once

class Tree;

/// Starts the services for conversations between players, and registers the screen that lists them.
void open_messages(Tree& tree);
