#pragma once
class Tree;

void open_gallery_profile(Tree& tree);
