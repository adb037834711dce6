/*
 * Declares the function that registers the language sweep with the workshop.
 */
#pragma once

class Tree;

/// "scenes/tools/i18n_sweep".
void open_gallery_sweep(Tree& tree);
