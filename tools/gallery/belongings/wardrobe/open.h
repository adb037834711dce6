#pragma once

class Tree;

/// "scenes/test/wardrobe_inventory", "_emotes", "_identity": the screens of somebody who owns half of all there is;
/// "wardrobe_match", "_match_online": the sheet over a match; "wardrobe_preview": a close look at something to buy.
/// Only in pictures, which bring their own back end.
void open_gallery_wardrobe(Tree& tree);
