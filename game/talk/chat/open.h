#pragma once

class Tree;

/// Starts the chat of online matches, and adds its panel to them.
void open_chat(Tree& tree);
