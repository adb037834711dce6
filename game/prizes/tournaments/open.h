/*
 * Declares the call that opens the tournaments, given a `Tree`.
 */
#pragma once

class Tree;

void open_tournaments(Tree& tree);
