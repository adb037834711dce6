#pragma once

class Tree;

/// "scenes/test/local_authority": the home screen, with an economy on this device. It leads to the shop, the wheel, the
/// pass, missions and events.
void open_gallery_purse(Tree& tree);
