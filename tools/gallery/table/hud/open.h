#pragma once

class Tree;

/// "scenes/test/hud_online" and "hud_watch": online matches with made-up players.
void add_online_gallery();
/// "scenes/test/hud_…": matches with their heads-up display, for one to four people on the device.
void open_gallery_hud(Tree& tree);
