/*
 * Declares the call that registers the scenario setup screen.
 */
#pragma once

class Tree;

/// "scenes/scenario/scenario_setup".
void open_gallery_scenario(Tree& tree);
