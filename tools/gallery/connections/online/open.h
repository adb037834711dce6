#pragma once

class Tree;

/// "scenes/debug/spectate_prototype": watching a match of four players, whose messages are made up.
void open_gallery_online(Tree& tree);
