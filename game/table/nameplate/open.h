#pragma once

class Tree;

/// Registers the pictures of badges and banners as icons with their ids.
void open_nameplate(Tree& tree);
