/*
 * Declares the call that registers the tournament scenes and sections.
 */
#pragma once

class Tree;

void open_organizer(Tree& tree);
