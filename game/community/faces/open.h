#pragma once
class Tree;

void open_faces(Tree& tree);
