/*
 * Lets other code open the hub through the scene tree alone.
 */
#pragma once
class Tree;

void open_hub(Tree& tree);
