#pragma once

class Tree;

/// "scenes/test/throw_tomato", "…_water", "…_kiss", "…_crown", each also "…_top": seat by seat, at the next.
/// "scenes/test/reactions": the button for the wheel, with everything there is to say; "stickers_shown": one over each
/// yard. "scenes/looks/stickers": all stickers and signs, as large as they are played.
void open_gallery_reactions(Tree& tree);
