#pragma once
class Tree;

void open_gallery_events(Tree& tree);
