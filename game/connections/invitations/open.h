/*
 * Declares the one call that sets up invitations for a tree.
 */
#pragma once
class Tree;

void open_invitations(Tree& tree);
