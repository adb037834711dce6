#pragma once

class Tree;

/// "scenes/test/stakes": the tables with stakes, for somebody who can't afford all of them.
void open_gallery_stakes(Tree& tree);
