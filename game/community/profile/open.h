/*
 * Declares the function that registers the scenes of the profile.
 */
#pragma once
class Tree;

void open_profile(Tree& tree);
