#pragma once

class Tree;

/// "scenes/test/throw_tomato", "…_water", "…_kiss", "…_crown": each seat throws at the next one; each also with
/// "…_top", from above.
/// "scenes/test/reactions": the button for the wheel with all reactions; "stickers_shown": a sticker over each yard.
/// "scenes/looks/stickers": all stickers and icons, as large as in a match.
void open_gallery_reactions(Tree& tree);
