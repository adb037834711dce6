#pragma once

class Tree;

/// "scenes/looks/skins", "dice", "yards", "captures", "victories": all of a kind side by side; with "_grey" as without
/// colours, with "_blind" as whoever can't tell red from green sees them. "scenes/looks/yard_train": that look in play,
/// on all four seats; "…_top" from above. "scenes/looks/near/yard_train": from near by.
void open_gallery_looks(Tree& tree);
