#pragma once

class Tree;

/// Adds tips and a guide for new players to every match.
void open_tutorial(Tree& tree);
