#pragma once

class Tree;

void open_nameplate(Tree& tree);
