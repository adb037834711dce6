#pragma once

class Tree;

void open_wardrobe(Tree& tree);
