#pragma once
class Tree;

void open_gallery_wheel(Tree& tree);
