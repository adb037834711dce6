#pragma once

class Tree;

/// "scenes/test/hud_online" and "…_watch": with other players, who are made up.
void add_online_gallery();
/// "scenes/test/hud_…": matches under their display, for one person and for a table full of them.
void open_gallery_hud(Tree& tree);
