#pragma once

class Tree;

/// "scenes/test/shop_rich": the shop for a player who has bought a lot; "shop_new": for a new player; "shop_slow":
/// before the first reply; "shop_offline": after the connection was lost; "shop_worn": bought items in a match. These
/// scenes use the gallery's own back end, so they stay empty in a window that was opened with `--server`.
void open_gallery_shop(Tree& tree);
