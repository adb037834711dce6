#pragma once
class Tree;

void open_gallery_groups(Tree& tree);
