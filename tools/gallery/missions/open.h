/*
 * Declares the function that adds the gallery's scenes about missions.
 */
#pragma once
class Tree;

void open_gallery_missions(Tree& tree);
