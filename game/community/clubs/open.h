#pragma once

class Tree;

void open_clubs(Tree& tree);
