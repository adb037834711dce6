#pragma once
class Tree;

void open_gallery_clubs(Tree& tree);
