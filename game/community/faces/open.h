#pragma once
class Tree;

/// Starts the services for profile pictures.
void open_faces(Tree& tree);
