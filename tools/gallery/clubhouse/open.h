/*
 * Offers the gallery's scenes of the club's page, editor, chat and menu.
 */
#pragma once
class Tree;

void open_gallery_clubhouse(Tree& tree);
