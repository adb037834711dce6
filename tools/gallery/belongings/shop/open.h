#pragma once

class Tree;

/// "scenes/test/shop_rich": the shop for somebody who has bought a lot there; "shop_new": for a new player;
/// "shop_slow": nothing has arrived yet; "shop_offline": there is no line any more; "shop_worn": what was bought, in a
/// match. Only in pictures, which bring their own back end.
void open_gallery_shop(Tree& tree);
