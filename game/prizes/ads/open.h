#pragma once

class Tree;

/// Advertisements for all who offer one.
void open_ads(Tree& tree);
