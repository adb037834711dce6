/*
 * Declares the function that registers the social hub's scenes.
 */
#pragma once
class Tree;

void open_social_hub(Tree& tree);
