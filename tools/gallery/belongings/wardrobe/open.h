#pragma once

class Tree;

/// "scenes/test/wardrobe_inventory", "_emotes", "_identity": the screens of a player who owns half of all items;
/// "wardrobe_match", "_match_online": the sheet over a match; "wardrobe_preview": a close look at an item for sale.
/// These scenes use the gallery's own back end, so they stay empty in a window that was opened with `--server`.
void open_gallery_wardrobe(Tree& tree);
