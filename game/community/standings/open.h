/*
 * Declares the function that makes the services and screens of the standings available.
 */
#pragma once
class Tree;

void open_standings(Tree& tree);
