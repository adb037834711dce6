#pragma once

class Tree;

/// "scenes/looks/skins", "dice", "yards", "captures", "victories": all looks of a kind side by side. With "_grey" they
/// are shown without colours, with "_blind" as red-green colour-blind players see them.
/// "scenes/looks/yard_train": this look in play, on all four seats; "…_top": the same from above.
/// "scenes/looks/near/yard_train": this look close up.
void open_gallery_looks(Tree& tree);
