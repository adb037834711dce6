#pragma once
class Tree;

void open_gallery_pass(Tree& tree);
