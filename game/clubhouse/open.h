/*
 * Declares the call that registers the screens of the clubhouse.
 */
#pragma once
class Tree;

void open_clubhouse(Tree& tree);
