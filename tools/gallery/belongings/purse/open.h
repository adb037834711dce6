#pragma once

class Tree;

/// "scenes/test/local_authority": the home screen, from which shop, wheel, pass, missions and events are played with a
/// purse on this device.
void open_gallery_purse(Tree& tree);
