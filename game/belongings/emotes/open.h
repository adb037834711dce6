#pragma once

class Tree;

void open_emotes(Tree& tree);
